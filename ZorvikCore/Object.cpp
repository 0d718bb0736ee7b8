#include "ZorvikCore/Object.h"
#include "ZorvikCore/Event.h"
#include <cstdio>
#include <cstdlib>
#include <stdexcept>

Object::~Object()
{
    if (HasFlows())
    {
        // The members that these flows use are gone already, so they can neither go on nor be ended here.
        std::fputs("An object with running flows was deleted. Own it with Owned<T>, or call Die() first.\n", stderr);
        std::abort();
    }
    Die();
    if (_life) _life->Release();
}

Life* Object::NewLife() const
{
    auto* life = new Life;
    life->alive = _alive;
    return life;
}

void Object::Die()
{
    if (!_alive) return;
    _alive = false;
    if (_life)
    {
        _life->alive = false;
        for (ListenerList* list : std::exchange(_life->heard, {})) list->Forget(_life);
    }
    if (_flows) FlowCore::EndFlowsOf(*this);
}

void ThrowMissing(const TypeName& type)
{
    throw std::logic_error(type.full + " isn't there");
}

Bin& TheBin()
{
    static Bin bin;
    return bin;
}

Bin::~Bin()
{
    Empty();
}

void Bin::Bury(Object* dead)
{
    // Called twice if a guard in one of the object's flows resets the Owned that is destroying the object.
    if (!std::exchange(dead->_isBuried, true)) _dead.push_back(dead);
}

void Bin::Empty()
{
    // Deleting an object can bury others, at the end of the list.
    std::size_t kept = 0;
    for (std::size_t i = 0; i < _dead.size(); i++)
    {
        Object* object = _dead[i];
        if (object->MayBeFreed())
            delete object;
        else
            _dead[kept++] = object;
    }
    _dead.resize(kept);
}
