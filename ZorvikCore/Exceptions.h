#pragma once
// What an exception says about itself, and where it was thrown.
#include <exception>
#include <string>

struct ExceptionText
{
    std::string type; // full name of its class
    std::string message;
    std::string stack; // a line for each function, innermost first; empty if it is no longer known

    // Class, message and stack in one text.
    std::string Whole() const;
};

// Returns this thread's call stack, in the form of ExceptionText::stack. Slow, so for log lines only.
std::string CallStack();

// Describes an exception: in a `catch` block, pass `std::current_exception()`.
ExceptionText Describe(const std::exception_ptr& error);
