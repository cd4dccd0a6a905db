/*
 * Rewrites a LaTeX formula as one line of Unicode text: "\frac{x^2}{n+1}" becomes "x²/(n+1)".
 * `Reader` goes from left to right, and `m_rest` is what it has not read yet, so the order of the
 * calls that take from it decides the result. What stands in braces is read by a `Reader` of its
 * own, and commands build their text from arguments that are already readable. An unknown command
 * leaves its argument or its name.
 */
#include "Language/Markdown/LatexText.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

namespace {

// Operators and relations bring their own spaces, and doubled ones are merged at the end by
// `simplified`: "a \le b" becomes "a ≤ b". An empty text drops a command that has nothing to show
// within a line.
constexpr std::pair<QStringView, QStringView> symbols[] = {
    {u"alpha", u"α"},       {u"beta", u"β"},         {u"gamma", u"γ"},     {u"delta", u"δ"},
    {u"epsilon", u"ε"},     {u"varepsilon", u"ε"},   {u"zeta", u"ζ"},      {u"eta", u"η"},
    {u"theta", u"θ"},       {u"iota", u"ι"},         {u"kappa", u"κ"},     {u"lambda", u"λ"},
    {u"mu", u"μ"},          {u"nu", u"ν"},           {u"xi", u"ξ"},        {u"pi", u"π"},
    {u"rho", u"ρ"},         {u"sigma", u"σ"},        {u"tau", u"τ"},       {u"phi", u"φ"},
    {u"varphi", u"φ"},      {u"chi", u"χ"},          {u"psi", u"ψ"},       {u"omega", u"ω"},
    {u"Gamma", u"Γ"},       {u"Delta", u"Δ"},        {u"Theta", u"Θ"},     {u"Lambda", u"Λ"},
    {u"Xi", u"Ξ"},          {u"Pi", u"Π"},           {u"Sigma", u"Σ"},     {u"Phi", u"Φ"},
    {u"Psi", u"Ψ"},         {u"Omega", u"Ω"},        {u"times", u" × "},   {u"cdot", u" · "},
    {u"div", u" ÷ "},       {u"pm", u" ± "},         {u"le", u" ≤ "},      {u"leq", u" ≤ "},
    {u"ge", u" ≥ "},        {u"geq", u" ≥ "},        {u"ne", u" ≠ "},      {u"neq", u" ≠ "},
    {u"approx", u" ≈ "},    {u"equiv", u" ≡ "},      {u"sim", u" ~ "},     {u"propto", u" ∝ "},
    {u"infty", u"∞"},       {u"sum", u"∑"},          {u"prod", u"∏"},      {u"int", u"∫"},
    {u"partial", u"∂"},     {u"nabla", u"∇"},        {u"in", u" ∈ "},      {u"notin", u" ∉ "},
    {u"subset", u" ⊂ "},    {u"subseteq", u" ⊆ "},   {u"cup", u" ∪ "},     {u"cap", u" ∩ "},
    {u"emptyset", u"∅"},    {u"forall", u"∀"},       {u"exists", u"∃"},    {u"neg", u"¬"},
    {u"land", u" ∧ "},      {u"lor", u" ∨ "},        {u"to", u" → "},      {u"rightarrow", u" → "},
    {u"leftarrow", u" ← "}, {u"Rightarrow", u" ⇒ "}, {u"implies", u" ⇒ "}, {u"iff", u" ⇔ "},
    {u"mapsto", u" ↦ "},    {u"ldots", u"…"},        {u"dots", u"…"},      {u"cdots", u"…"},
    {u"circ", u"°"},        {u"degree", u"°"},       {u"mid", u" | "},     {u"langle", u"⟨"},
    {u"rangle", u"⟩"},      {u"lfloor", u"⌊"},       {u"rfloor", u"⌋"},    {u"lceil", u"⌈"},
    {u"rceil", u"⌉"},       {u"quad", u" "},         {u"qquad", u" "},     {u"left", u""},
    {u"right", u""},        {u"big", u""},           {u"Big", u""},        {u"displaystyle", u""},
    {u"limits", u""},       {u"ll", u" ≪ "},         {u"gg", u" ≫ "},      {u"oplus", u" ⊕ "},
    {u"star", u"⋆"},        {u"ell", u"ℓ"},          {u"hbar", u"ħ"},      {u"lt", u" < "},
    {u"gt", u" > "},        {u"vert", u"|"},         {u"Vert", u"‖"},      {u"otimes", u" ⊗ "},
    {u"bigl", u""},         {u"bigr", u""},          {u"Bigl", u""},       {u"supset", u" ⊃ "},
    {u"Bigr", u""},         {u"bigg", u""},          {u"Bigg", u""},       {u"parallel", u" ∥ "},
    {u"bmod", u" mod "},    {u"cong", u" ≅ "},       {u"perp", u" ⊥ "},    {u"setminus", u" ∖ "},
    {u"oint", u"∮"},        {u"iint", u"∬"},         {u"lvert", u"|"},     {u"vartheta", u"ϑ"},
    {u"rvert", u"|"},       {u"lVert", u"‖"},        {u"rVert", u"‖"},     {u"nonumber", u""},
    {u"biggl", u""},        {u"biggr", u""},         {u"Biggl", u""},      {u"therefore", u"∴ "},
    {u"Biggr", u""},        {u"simeq", u" ≃ "},      {u"angle", u"∠"},     {u"Leftrightarrow", u" ⇔ "},
    {u"prime", u"′"},       {u"vdots", u"⋮"},        {u"notag", u""},      {u"longrightarrow", u" → "},
    {u"middle", u""}};

/// Without its mark, a mean or an estimate would be the value itself.
constexpr std::pair<QStringView, char16_t> marks[] = {{u"bar", 0x304},     {u"overline", 0x305}, {u"hat", 0x302},
                                                      {u"widehat", 0x302}, {u"tilde", 0x303},    {u"widetilde", 0x303},
                                                      {u"dot", 0x307},     {u"ddot", 0x308},     {u"vec", 0x20d7}};

// Both strings are read by the same index, so their signs must stand in the same order, and each
// must be a single UTF-16 unit.
constexpr std::pair<QStringView, QStringView> raised{u"0123456789+-=()ni", u"⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁼⁽⁾ⁿⁱ"};
constexpr std::pair<QStringView, QStringView> lowered{u"0123456789+-=()aeijkmnoprstux",
                                                      u"₀₁₂₃₄₅₆₇₈₉₊₋₌₍₎ₐₑᵢⱼₖₘₙₒₚᵣₛₜᵤₓ"};

// After these no factor begins, so a fraction before them gets no space. They are compared as
// beginnings, so "right" also covers "\rightarrow", which brings its own space.
constexpr QStringView closing[] = {u"right", u"bigr",   u"Bigr",  u"biggr", u"Biggr", u"rangle",
                                   u"rceil", u"rfloor", u"rvert", u"rVert", u"end"};

// It only views the formula, whose text must outlive it. `readNext` and `takeSign` need a rest
// that isn't empty, which their callers check. As `readNext` takes at least one sign, the loop in
// `readAll` comes to an end.
class Reader
{
public:
    explicit Reader(QStringView formula) : m_rest(formula) {}

    QString readAll()
    {
        QString text;
        while (!m_rest.isEmpty())
            text += readNext();
        return text;
    }

private:
    QChar takeSign()
    {
        const QChar sign = m_rest.front();
        m_rest = m_rest.sliced(1);
        return sign;
    }

    /// What stands in braces, or the next sign or command.
    QString readArgument()
    {
        m_rest = m_rest.trimmed();
        // Without braces, a single sign is enough: "\frac12" becomes "1/2". At the formula's end,
        // the argument is empty.
        if (m_rest.isEmpty() || m_rest.front() != u'{')
            return m_rest.isEmpty() ? QString() : readNext();
        // Finds the brace that closes the first one: in "{a{b}c}d", `end` is 6, the argument is
        // "a{b}c", and "d" is left. If none closes it, all that is left is the argument.
        qsizetype end = 0;
        for (int depth = 0; end < m_rest.size(); ++end) {
            depth += m_rest[end] == u'{' ? 1 : m_rest[end] == u'}' ? -1 : 0;
            if (depth == 0)
                break;
        }
        const QStringView argument = m_rest.sliced(1, std::max<qsizetype>(end - 1, 0));
        m_rest = m_rest.sliced(std::min(end + 1, m_rest.size()));
        return Reader(argument).readAll();
    }

    QString readNext()
    {
        const QChar sign = takeSign();
        switch (sign.unicode()) {
        case u'\\': return readCommand();
        case u'^': return scripted(readArgument(), raised, u'^');
        case u'_': return scripted(readArgument(), lowered, u'_');
        // Braces that only group, and the marks between columns, leave no text.
        case u'{':
        case u'}':
        case u'&': return {};
        default: return sign;
        }
    }

    QString readCommand()
    {
        // The name is the longest run of letters, so "\int" isn't taken for "\in".
        qsizetype length = 0;
        while (length < m_rest.size() && m_rest[length].isLetter())
            ++length;
        // Without a name, a second backslash ends a row and becomes "; ", an escaped sign such as
        // "\%" stands for itself, and spacing such as "\," becomes a space.
        if (length == 0) {
            const QChar sign = m_rest.isEmpty() ? QChar(u' ') : takeSign();
            return sign == u'\\' ? u"; "_s : u"{}%$#&_|"_s.contains(sign) ? QString(sign) : u" "_s;
        }
        const QStringView name = m_rest.first(length);
        m_rest = m_rest.sliced(length);
        if (Text::isAmong(name, {u"frac", u"dfrac", u"tfrac"})) {
            const QString above = grouped(readArgument());
            const QString below = grouped(readArgument());
            // "\frac{1}{2a}" becomes "1/(2a)", as "1/2a" could be read as half of a.
            const bool isProduct = !below.isEmpty() && below.front().isDigit() && std::ranges::any_of(below, isLetter);
            return above + u'/' + (isProduct ? u'(' + below + u')' : below) + (isFactorNext() ? " "_L1 : ""_L1);
        }
        if (name == u"sqrt") {
            // The degree stands before the argument, so it must be read first: "\sqrt[3]{x+1}"
            // becomes "³√(x+1)".
            const QString degree = readDegree();
            return degree + u'√' + grouped(readArgument());
        }
        if (name == u"binom" || name == u"dbinom") {
            // C++ doesn't fix the order in which a call's arguments are evaluated, so the upper
            // number is read in a statement before.
            const QString all = readArgument();
            return u"C(%1, %2)"_s.arg(all, readArgument());
        }
        if (name == u"pmod")
            return u" (mod %1)"_s.arg(readArgument());
        if (name == u"begin" || name == u"end") {
            // The environment's name is not shown. If the second argument were left unread, the
            // "cc" of "\begin{array}{cc}" would appear as text.
            if (readArgument() == "array"_L1 && name == u"begin")
                readArgument(); // its columns
            return {};
        }
        const auto *mark = std::ranges::find(marks, name, &std::pair<QStringView, char16_t>::first);
        if (mark != std::end(marks))
            return marked(readArgument(), mark->second);
        const auto *symbol = std::ranges::find(symbols, name, &std::pair<QStringView, QStringView>::first);
        // A function such as \log, or a style such as \text{…}: its own words say it.
        return symbol != std::end(symbols)                ? symbol->second.toString()
            : !m_rest.isEmpty() && m_rest.front() == u'{' ? readArgument()
                                                          : name.toString();
    }

    /// That of a cube root: "[3]".
    QString readDegree()
    {
        // Without a closing bracket there is no degree, and nothing is taken from the rest.
        const qsizetype end = m_rest.startsWith(u'[') ? m_rest.indexOf(u']') : -1;
        if (end < 0)
            return {};
        const QStringView degree = m_rest.sliced(1, end - 1);
        m_rest = m_rest.sliced(end + 1);
        return scripted(Reader(degree).readAll(), raised, u'^');
    }

    // A combining mark belongs behind the sign that bears it, so it is added after each letter or
    // digit. Small raised or lowered signs go without: in "\hat{x_1}" only the x gets one.
    static QString marked(const QString &text, QChar mark)
    {
        QString marked;
        for (const QChar sign : text) {
            marked += sign;
            if (sign.isLetterOrNumber() && !raised.second.contains(sign) && !lowered.second.contains(sign))
                marked += mark;
        }
        return marked;
    }

    static bool isLetter(QChar sign) { return sign.isLetter(); }

    /// It would seem to stand below the fraction's line: half of x isn't "1/2x".
    bool isFactorNext() const
    {
        // Only looks ahead and takes nothing. "\frac{1}{2}x" becomes "1/2 x", but "\frac{1}{2}+x"
        // becomes "1/2+x". Most commands count as a factor, even a relation, since `simplified`
        // merges the surplus space.
        const QStringView rest = m_rest.trimmed();
        if (rest.isEmpty() || rest.front() != u'\\')
            return !rest.isEmpty() && (rest.front().isLetterOrNumber() || u"({"_s.contains(rest.front()));
        const QStringView command = rest.sliced(1);
        return !command.isEmpty() && command.front().isLetter()
            && std::ranges::none_of(closing, [command](QStringView name) { return command.startsWith(name); });
    }

    // Puts brackets around what would fall apart next to a "/", a root or a "^". "2a" and "f(x+1)"
    // stay as they are, "a+b" becomes "(a+b)", and an empty text stays empty.
    static QString grouped(const QString &text)
    {
        int depth = 0;
        const bool isOne = std::ranges::all_of(text, [&depth](QChar c) {
            depth += c == u'(' ? 1 : c == u')' ? -1 : 0;
            // At a closing bracket the depth has already gone down, perhaps to 0, so the bracket
            // needs a test of its own.
            return depth > 0 || c.isLetterOrNumber() || c == u')' || c == u'.';
        });
        return isOne ? text : u'(' + text.trimmed() + u')';
    }

    // All signs become small or none does: "^{10}" gives "¹⁰", but a has no raised form in the
    // table, so "^{a+1}" gives "^(a+1)".
    static QString scripted(const QString &text, std::pair<QStringView, QStringView> table, QChar mark)
    {
        const auto &[usual, small] = table;
        QString scripted;
        for (const QChar c : text) {
            const qsizetype place = usual.indexOf(c);
            if (place < 0)
                return mark + grouped(text);
            scripted += small[place];
        }
        return scripted;
    }

    QStringView m_rest;
};

} // namespace

QString LatexText::readable(const QString &formula)
{
    constexpr qsizetype longestFormula = 2000; // its braces may be nested
    // A longer formula is returned unchanged, which limits how deep the readers can call each
    // other. `simplified` also turns line breaks into spaces.
    return formula.size() > longestFormula ? formula : Reader(formula).readAll().simplified();
}
