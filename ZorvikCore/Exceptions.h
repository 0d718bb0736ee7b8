#pragma once
// What an exception says about itself, and where it was thrown.
#include <exception>
#include <string>

struct ExceptionText
{
    std::string type; // full name of its class
    std::string message;
    std::string stack; // a line for each function, innermost first; empty when it isn't known any more

    // Class, message and stack in one text.
    std::string Whole() const;
};

// The functions that are running on this thread, as in ExceptionText::stack. For log lines; it takes a while.
std::string CallStack();

// In a `catch` block, `std::current_exception()` is the one being handled.
ExceptionText Describe(const std::exception_ptr& error);
