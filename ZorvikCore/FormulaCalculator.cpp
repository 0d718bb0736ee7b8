#include "ZorvikCore/FormulaCalculator.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/StandardParser.h"
#include <algorithm>

namespace
{
enum class TokenType : std::int32_t
{
    Invalid,
    Number,
    OpenParen,
    CloseParen,
    Add,
    Subtract,
    Multiply,
    Divide,
    Variable,
    Operation // in patterns: any of the four
};
REFLECT_ENUM(TokenType, Invalid, Number, OpenParen, CloseParen, Add, Subtract, Multiply, Divide, Variable, Operation)

struct Token
{
    TokenType type;
    float number = 0;
    std::string variable;

    bool Matches(TokenType wanted) const
    {
        if (wanted == TokenType::Operation) return type >= TokenType::Add && type <= TokenType::Divide;
        return type == wanted;
    }
};

bool IsDigit(char c)
{
    return c >= '0' && c <= '9';
}

bool IsNumberCharacter(char c)
{
    return IsDigit(c) || c == '.';
}

bool IsNameCharacter(char c)
{
    return IsDigit(c) || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
}

TokenType SignType(char c)
{
    switch (c)
    {
    case '(': return TokenType::OpenParen;
    case ')': return TokenType::CloseParen;
    case '+': return TokenType::Add;
    case '-': return TokenType::Subtract;
    case '*': return TokenType::Multiply;
    case '/': return TokenType::Divide;
    default: return TokenType::Invalid;
    }
}

float Apply(TokenType operation, float a, float b)
{
    switch (operation)
    {
    case TokenType::Add: return a + b;
    case TokenType::Subtract: return a - b;
    case TokenType::Multiply: return a * b;
    default: return a / b;
    }
}

class Calculation
{
  public:
    Calculation(const std::string& formula, const FormulaCalculator::VariableLookup& lookup, bool logErrors)
        : _formula(formula), _lookup(lookup), _logErrors(logErrors)
    {
    }

    bool Run(float& result)
    {
        const auto count = [this](char c) { return std::count(_formula.begin(), _formula.end(), c); };
        if (count('(') + count('{') != count(')') + count('}')) return Fail("parenthesis or curly brace mismatch");
        if (!Tokenize()) return false;
        if (_tokens.empty()) return Fail("expecting at least one token");
        Reduce();
        if (_tokens.size() == 1 && _tokens[0].type == TokenType::Number)
        {
            result = _tokens[0].number;
            return true;
        }
        std::string rest;
        for (const Token& token : _tokens) rest += Format("(Token : {0} - {1})", token.type, token.number);
        return Fail("unable to reduce formula", {"result", rest});
    }

  private:
    bool Fail(const char* reason, std::pair<std::string, std::string> detail = {})
    {
        if (!_logErrors) return false;
        LogFields fields{{"reason", reason}, {"formula", _formula}};
        if (!detail.first.empty()) fields.push_back(std::move(detail));
        Logger::Error("Formula Error", Owner::Tag10, fields);
        return false;
    }

    bool Tokenize()
    {
        for (std::size_t at = 0; at < _formula.size();)
        {
            const char c = _formula[at];
            const auto endOf = [&](std::size_t from, bool (*belongs)(char)) {
                while (from < _formula.size() && belongs(_formula[from])) ++from;
                return from;
            };
            if (IsNumberCharacter(c))
            {
                const auto end = endOf(at, IsNumberCharacter);
                const std::string text = _formula.substr(at, end - at);
                float number = 0;
                if (!StandardParser::ParseFloat(text, number)) return Fail("could not parse number", {"number", text});
                _tokens.push_back({TokenType::Number, number});
                at = end;
            }
            else if (c == '{')
            {
                const auto end = endOf(at + 1, IsNameCharacter);
                if (end == _formula.size()) return true; // a name without its closing brace is left out
                if (_formula[end] != '}')
                    return Fail("invalid variable name, variables can only contain numbers, letters and underscores");
                _tokens.push_back({TokenType::Variable, 0, _formula.substr(at + 1, end - at - 1)});
                at = end + 1;
            }
            else
            {
                const bool isBlank = c == ' ' || (c >= '\t' && c <= '\r');
                const TokenType type = SignType(c);
                if (type != TokenType::Invalid)
                    _tokens.push_back({type});
                else if (!isBlank)
                    return Fail("invalid token", {"character_position", std::to_string(at)});
                ++at;
            }
        }
        return true;
    }

    // Returns the first position where the tokens match the pattern, or -1.
    int Find(std::initializer_list<TokenType> pattern) const
    {
        const auto found = std::search(_tokens.begin(), _tokens.end(), pattern.begin(), pattern.end(),
                                       [](const Token& token, TokenType wanted) { return token.Matches(wanted); });
        return found == _tokens.end() ? -1 : static_cast<int>(found - _tokens.begin());
    }

    void Remove(int place) { _tokens.erase(_tokens.begin() + place); }

    // Applies a minus sign to the number after it.
    void Negate(int sign)
    {
        _tokens[sign + 1].number = -_tokens[sign + 1].number;
        Remove(sign);
    }

    void Reduce()
    {
        while (ReduceOnce()) {}
    }

    // Applies the first rule that fits. Their order sets the precedence of the operators.
    bool ReduceOnce()
    {
        using enum TokenType;
        if (const int at = Find({Variable}); at >= 0) return Resolve(_tokens[at]);
        if (const int at = Find({Number, Operation, Subtract, Number}); at >= 0)
        {
            Negate(at + 2);
            return true;
        }
        for (const TokenType operation : {Multiply, Divide, Add, Subtract})
            if (const int at = Find({Number, operation, Number}); at >= 0)
            {
                _tokens[at].number = Apply(operation, _tokens[at].number, _tokens[at + 2].number);
                Remove(at + 2);
                Remove(at + 1);
                return true;
            }
        if (const int at = Find({OpenParen, Number, CloseParen}); at >= 0)
        {
            Remove(at + 2);
            Remove(at);
            return true;
        }
        if (const int at = Find({OpenParen, Subtract, Number, CloseParen}); at >= 0)
        {
            Negate(at + 1);
            return true;
        }
        if (Find({Subtract, Number}) != 0) return false;
        Negate(0);
        return true;
    }

    bool Resolve(Token& variable)
    {
        std::string name = variable.variable;
        for (char& c : name)
            if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
        float value = 0;
        if (!_lookup || !_lookup(name, value)) return Fail("missing variable", {"variable", variable.variable});
        variable = {TokenType::Number, value};
        return true;
    }

    const std::string& _formula;
    const FormulaCalculator::VariableLookup& _lookup;
    const bool _logErrors;
    std::vector<Token> _tokens;
};
} // namespace

bool FormulaCalculator::Calculate(const std::string& formula, float& result, const VariableLookup& lookup,
                                  bool logErrors)
{
    result = 0;
    return Calculation(formula, lookup, logErrors).Run(result);
}
