#include "ZorvikCore/ValueType.h"

// Holds a value in one allocation with its reference count. A few sizes serve all types: with a Box for each type,
// every file that boxes values would have to compile its own.
template <std::size_t Size>
struct Box
{
    Box() {}
    ~Box()
    {
        if (type) type->end(place);
    }

    const ValueType* type = nullptr; // null until the value is constructed
    alignas(std::max_align_t) std::byte place[Size];
};

template <std::size_t Size, std::size_t... Larger>
static std::shared_ptr<void> Fill(const ValueType& type, void* from, void (*fill)(void*, void*))
{
    if constexpr (sizeof...(Larger) > 0)
        if (type.size > Size) return Fill<Larger...>(type, from, fill);
    const auto box = std::make_shared<Box<Size>>();
    fill(box->place, from);
    box->type = &type;
    return {box, box->place};
}

std::shared_ptr<void> ValueType::Boxed(void* from, void (*fill)(void* place, void* from)) const
{
    if (size <= 512) return Fill<16, 32, 64, 128, 256, 512>(*this, from, fill);
    auto place = std::make_unique_for_overwrite<std::byte[]>(size);
    fill(place.get(), from);
    return {place.release(), [this](std::byte* value) {
                end(value);
                delete[] value;
            }};
}
