/*
 * Turns the indented lines of a flow script into connected nodes. Start collects the parts and
 * then builds the lines below each "start"; Steps handles a list of sibling lines, Step a single
 * line, and AttachExits goes back to Steps or Step for the lines below it. A FlowScope chain runs
 * alongside, linking each step to those before it, and inputs are looked up there. Faulty lines
 * are reported in the shared error list and left out, so one pass can report many errors and still
 * give a graph. The part fields keep state during the build.
 */
namespace Hexmarch.Flow;

using System.Reflection;
using System.Text.RegularExpressions;

/// <summary>
/// Builds and connects the nodes of a script. An input that a line does not name is taken from the nearest step above
/// that outputs a value of that name.
/// </summary>
internal sealed partial class FlowBuilder(
    FlowScript script,
    FlowVocabulary vocabulary,
    ICollection<FlowError> errors,
    FlowGraph graph
)
{
    /// <summary>
    /// The trailing spaces matter: they keep a node whose name merely begins with such a word from
    /// being read as that word.
    /// </summary>
    private const string StartWord = "start",
        PartWord = "part ",
        EachWord = "each ",
        IfWord = "if ",
        ElseWord = "else",
        DoWord = "do ";

    private readonly FlowExpressions _expressions = new(vocabulary, graph);
    /// <summary>
    /// Part name to its line. If a name occurs twice, the later line replaces the earlier one.
    /// </summary>
    private readonly Dictionary<string, FlowScript.Line> _parts = [];
    /// <summary>
    /// Names of the parts called so far, for the report on unused ones.
    /// </summary>
    private readonly HashSet<string> _used = [];
    /// <summary>
    /// The parts being built right now, innermost on top. It serves to detect recursion.
    /// </summary>
    private readonly Stack<string> _partStack = [];

    public List<FlowNode> Start()
    {
        // All parts are collected before any step is built, so a "start" may call a part that is
        // written further down.
        foreach (var line in script.Lines)
        {
            if (line.Text.StartsWith(PartWord, StringComparison.Ordinal))
                _parts[line.Text[PartWord.Length..].Trim()] = line;
            else if (line.Text != StartWord)
                AddError(line, $"expected \"start\" or \"part NAME\", but found \"{line.Text}\"");
        }
        // Several "start" blocks are joined in order, but each begins with an empty scope and
        // cannot take inputs from another.
        List<FlowNode> steps =
        [
            .. script.Lines.Where(line => line.Text == StartWord).SelectMany(line => Steps(line.Below, null)),
        ];
        // Parts that came from other files are not reported, since a file need not use everything
        // it includes.
        foreach (var (name, line) in _parts)
        {
            // A file without "start" only provides parts for other files.
            if (steps.Count > 0 && line.File == script.Name && !_used.Contains(name))
                AddError(line, $"the part \"{name}\" is never used");
        }

        return steps;
    }

    /// <summary>
    /// Builds sibling lines in order. Every finished step joins the scope of the lines after it,
    /// while the caller's scope stays unchanged, so steps inside a branch are invisible outside it.
    /// </summary>
    private List<FlowNode> Steps(List<FlowScript.Line> lines, FlowScope? scope)
    {
        List<FlowNode> steps = [];
        // The "if" that a following "else" belongs to. Any other step resets it to null, so an
        // "else" must come right after its branch.
        If? choice = null;
        foreach (var line in lines)
        {
            // AttachExits takes apart the lines that name exits where the step above offers them.
            // One that arrives here has no such step.
            if (line.Exits.Length > 0)
            {
                AddError(line, $"the step above has no exit \"{line.Exits[0]}\"");
                continue;
            }
            if (line.Text == ElseWord || line.Text.StartsWith($"{ElseWord} {IfWord}", StringComparison.Ordinal))
            {
                if (choice is null)
                {
                    AddError(line, "there is no \"if\" right above this \"else\"");
                }
                else if (line.Text == ElseWord)
                {
                    // Exit 0 of an If holds the lines below it, exit 1 the "else" branch.
                    choice.Exits[1].Steps.AddRange(Steps(line.Below, scope));
                }
                else if (Step(line, scope) is If next)
                {
                    // The chain is nested: in "if a", "else if b", "else", the step for b goes
                    // into the second exit of a, and becomes the choice, so the last "else" lands
                    // in the second exit of b.
                    choice.Exits[1].Steps.Add(next);
                    choice = next;
                }
                continue;
            }
            if (Step(line, scope) is not { } step)
                continue;
            steps.Add(step);
            choice = step as If;
            scope = new(step, scope);
        }
        return steps;
    }

    /// <summary>Null if the line has an error.</summary>
    private FlowNode? Step(FlowScript.Line line, FlowScope? scope)
    {
        try
        {
            if (line.Text.StartsWith(DoWord, StringComparison.Ordinal))
                return DoPart(line.Text[DoWord.Length..].Trim(), scope);
            // Steps passes "else if" lines here whole. Dropping "else" and the space leaves "if
            // ...", which Make can read.
            var node = Make(
                line.Text.StartsWith(ElseWord, StringComparison.Ordinal)
                    ? line.Text[(ElseWord.Length + 1)..]
                    : line.Text,
                scope
            );
            // The node joins the scope first, so the lines below it can use its outputs.
            AttachExits(node, line, new(node, scope));
            return node;
        }
        catch (FlowException error)
        {
            // The line is dropped together with everything below it, and building goes on with the
            // next line.
            AddError(line, error.Message);
            return null;
        }
    }

    /// <summary>
    /// Builds the part's steps anew for each call, within the caller's scope. Its inputs can
    /// therefore come from steps above the "do", and one part may connect differently, or fail,
    /// depending on where it is called.
    /// </summary>
    private FlowNode DoPart(string name, FlowScope? scope)
    {
        if (!_parts.TryGetValue(name, out var part))
            throw new FlowException($"there is no part \"{name}\"{Spelling.Hint(name, _parts.Keys)}");
        // If a calls b and b calls a, the stack holds both when a comes up again. Without this
        // check the expansion would never end.
        if (_partStack.Contains(name))
            throw new FlowException($"the part \"{name}\" calls itself");
        _used.Add(name);
        _partStack.Push(name);
        var node = new PartCall();
        node.RegisterPorts();
        node.Exits[0].Steps.AddRange(Steps(part.Below, scope));
        _partStack.Pop();
        return node;
    }

    /// <summary>Attaches the indented lines to the step's exits. A single exit need not be named.</summary>
    private void AttachExits(FlowNode node, FlowScript.Line line, FlowScope scope)
    {
        // These lines form one sequence, in which each step sees those before it. If and ForEach
        // always take this way, whatever exits they have.
        if (node is If or ForEach || node.Exits.Count == 1 && line.Below.TrueForAll(below => below.Exits.Length == 0))
        {
            node.Exits[0].Steps.AddRange(Steps(line.Below, scope));
            return;
        }
        foreach (var below in line.Below)
        {
            if (below.Exits.Length == 0)
            {
                AddError(
                    below,
                    $"name the exit for this step: {string.Join(", ", node.Exits.Select(exit => exit.Name))}"
                );
            }

            // A line may name several exits. It is built once for each, so every exit gets nodes
            // of its own with separate state.
            foreach (var name in below.Exits)
            {
                if (node.Exits.Find(exit => exit.Name == name) is not { } exit)
                {
                    AddError(
                        below,
                        $"there is no exit \"{name}\" here{Spelling.Hint(name, node.Exits.Select(known => known.Name))}"
                    );
                }
                else if (below.Text.Length == 0)
                {
                    // An exit name alone on its line opens a block, whose lines form a sequence.
                    exit.Steps.AddRange(Steps(below.Below, scope));
                }
                else if (Step(below, scope) is { } step)
                {
                    // A step on the same line as its exit sees only the scope of the node above,
                    // not the steps on neighbouring lines.
                    exit.Steps.Add(step);
                }
            }
        }
    }

    private FlowNode Make(string text, FlowScope? scope)
    {
        FlowNode node;
        if (text.StartsWith(IfWord, StringComparison.Ordinal))
        {
            node = new If(_expressions.Condition(text[IfWord.Length..], scope));
        }
        else if (text.StartsWith(EachWord, StringComparison.Ordinal))
        {
            // Exactly four words are accepted, so the list must be written without spaces.
            if (text.Split(' ', StringSplitOptions.RemoveEmptyEntries) is not [_, var item, "in", var list])
                throw new FlowException("write \"each NAME in LIST\"");
            var items = _expressions.Value(list, scope);
            if (!items.Type.IsGenericType)
                throw new FlowException($"{list} is not a list");
            node = new ForEach(item, items);
        }
        else
        {
            return MakeGameNode(text, scope);
        }

        // Creates the exits, which AttachExits needs right afterwards. MakeGameNode registers its
        // own ports, because settings have to be applied before that.
        node.RegisterPorts();
        return node;
    }

    /// <summary>
    /// Uses up the assignments in turn: settings first, then inputs. Whatever remains in the end is
    /// an unknown name.
    /// </summary>
    private FlowNode MakeGameNode(string text, FlowScope? scope)
    {
        var name = text.Split(' ')[0];
        if (!vocabulary.Nodes.TryGetValue(name, out var type))
            throw new FlowException($"there is no node \"{name}\"{Spelling.Hint(name, vocabulary.Nodes.Keys)}");
        var node = (FlowNode)Activator.CreateInstance(type)!;
        var given = ReadAssignments(text);
        // With the assignments cut out nothing may be left: "NODE a=1 b" leaves "b" and is
        // refused.
        if (Assignment().Replace(text[name.Length..], "").Trim() is { Length: > 0 } rest)
            throw new FlowException($"unexpected \"{rest}\": write NAME=VALUE");

        // Apply the settings first: they may determine the number of ports.
        var settings = type.GetFields(BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public)
            .Where(field =>
                field.Name.StartsWith('_') && !field.IsInitOnly && vocabulary.Settings.ContainsKey(field.FieldType)
            )
            .ToDictionary(field => field.Name[1..]);
        // A setting is a writable field whose name starts with "_" and whose type the vocabulary
        // can read. Scripts write it without the underscore, and one that is not given keeps the
        // node's default.
        foreach (var (key, field) in settings)
        {
            if (given.Remove(key, out var value))
                field.SetValue(node, Setting(field.FieldType, key, value));
        }

        node.RegisterPorts();
        // Watch is read when the exit is taken, not now, so it can be set or changed after the
        // graph is built.
        foreach (var exit in node.Exits)
            exit.Watched = () => graph.Watch?.Invoke(node, exit);

        foreach (var input in node.Inputs)
        {
            // A value on the line wins over the scope. If neither supplies one, the whole step
            // fails.
            var source = given.Remove(input.Name, out var value)
                ? _expressions.Value(value, scope)
                : _expressions.Nearest(input.Name, scope)
                    ?? throw new FlowException(
                        $"{name} needs {input.Name}, and no step above gives one: write {input.Name}=..."
                    );
            // The value is null when the source came from the scope, hence the other wording.
            if (!input.Connect(source))
                throw new FlowException($"{input.Name} cannot be {value ?? "what the step above gives"}");
        }
        // Throws for the first leftover name. Missing inputs have been reported before this, so a
        // misspelled input may show up as a missing one.
        foreach (var unknown in given.Keys)
        {
            throw new FlowException(
                $"{name} has no \"{unknown}\"{Spelling.Hint(unknown, [.. settings.Keys, .. node.Inputs.Select(input => input.Name)])}"
            );
        }

        return node;
    }

    private static Dictionary<string, string> ReadAssignments(string text)
    {
        var given = new Dictionary<string, string>();
        foreach (Match match in Assignment().Matches(text))
        {
            var name = match.Groups[1].Value;
            if (!given.TryAdd(name, match.Groups[2].Value))
                throw new FlowException($"{name} is given twice");
        }
        return given;
    }

    /// <summary>
    /// Only format and overflow errors become script errors. Any other exception from a reader
    /// passes through, apart from FlowException, which Step reports.
    /// </summary>
    private object Setting(Type type, string key, string value)
    {
        try
        {
            return vocabulary.Settings[type](value.Trim('"'));
        }
        catch (Exception e) when (e is FormatException or OverflowException)
        {
            throw new FlowException($"{key} cannot be {value}");
        }
    }

    /// <summary>
    /// A part is built again for each call, and a line once for each exit it names, so the same
    /// error can come up repeatedly. An equal one is added only once.
    /// </summary>
    private void AddError(FlowScript.Line line, string text)
    {
        var error = new FlowError(line.File, line.Number, text);
        if (!errors.Contains(error))
            errors.Add(error);
    }

    /// <summary>
    /// A quoted value may contain spaces and keeps its quotes here: in a="x y" b=2 the values are
    /// "x y" with quotes and 2. An unquoted value ends at the first white space.
    /// </summary>
    [GeneratedRegex("""(\w+)=("[^"]*"|\S+)""")]
    private static partial Regex Assignment();
}
