/*
 * Tests the language in which the computers' graphs are written, apart from the game. Vocabulary
 * offers the two small nodes Say and Oldest and a few variables and properties, and FlowGraph
 * parses a text against it and puts what is wrong into a list of errors. To run a graph, a test
 * first sets its variables by name and then calls Run; what the steps did is read from the diary,
 * a list of strings that Say writes to.
 */
namespace Hexmarch.Tests;

using Hexmarch.Flow;

/// <summary>Parsing and running graphs, with a few test nodes.</summary>
public class FlowGraphTests
{
    private sealed class Person
    {
        public required string Name;
        public int Age;
        public List<Person> Friends = [];
    }

    /// <summary>Logs its input, then continues the flow.</summary>
    private sealed class Say : FlowNode
    {
        /// <summary>
        /// Set from the text as times=2, without the underscore. If the text leaves it out, the
        /// input is logged once.
        /// </summary>
        public int _times = 1;

        protected override void RegisterPorts()
        {
            // The texts do not mention this input: the vocabulary's Defaults connect it to the
            // variable diary.
            var diary = AddValueInput<List<string>>("Diary");
            var what = AddValueInput<object>("What");
            var done = AddFlowOutput("Out");
            // Registration just wires the ports. The values are read when the flow arrives, so a
            // step in a loop sees the current person. An input of none is logged as an empty
            // string.
            AddFlowInput(() =>
            {
                for (var i = 0; i < _times; i++)
                    diary.Value!.Add($"{what.Value}");
                done.Call();
            });
        }
    }

    /// <summary>Finds the oldest friend.</summary>
    private sealed class Oldest : FlowNode
    {
        /// <summary>
        /// Carries the result from the flow input to the value output Friend, which reads it when a
        /// later step asks.
        /// </summary>
        private Person? _found;

        protected override void RegisterPorts()
        {
            var who = AddValueInput<Person>("Who");
            var found = AddFlowOutput("Found");
            var alone = AddFlowOutput("Alone");
            AddValueOutput("Friend", () => _found);
            AddFlowInput(() =>
            {
                // The result has to be stored before an exit is called, because the steps below
                // that exit already read Friend. MaxBy gives null for an empty list, which leads
                // to Alone.
                _found = who.Value!.Friends.MaxBy(friend => friend.Age);
                (_found is null ? alone : found).Call();
            });
        }
    }

    private static FlowVocabulary Vocabulary()
    {
        // Inputs named Diary fall back to the variable diary. The types given here let the parser
        // refuse a wrong connection, such as a diary where a Person is needed.
        var vocabulary = new FlowVocabulary { Defaults = { ["Diary"] = "diary" } }
            .AddVariable<List<string>>("diary")
            .AddVariable<Person>("Ann")
            .AddProperty<Person, string>("name", person => person.Name)
            .AddProperty<Person, int>("age", person => person.Age)
            .AddProperty<Person, List<Person>>("friends", person => person.Friends)
            .AddProperty<Person, bool>("grown", person => person.Age >= 18);
        vocabulary.Nodes.Add("Say", typeof(Say));
        vocabulary.Nodes.Add("Oldest", typeof(Oldest));
        return vocabulary;
    }

    [Fact]
    public void AGraphRunsItsStepsInOrderAndSeesWhatTheStepsAboveFound()
    {
        const string Text = """
            # What Ann thinks of her friends.
            start
                Say What="begin"
                each Who in Ann.friends
                    if Who.grown and Who.name != "Cleo"
                        Say What=Who.name times=2
                    else
                        if Who.age < 9.5    # a child
                            Say What=Index
                    do greet
                Say What="end"

            part greet
                Oldest
                    Found: Say What=Friend.age
                    Alone:
                        Say What="nobody"
                        Say What=none
            """;
        Person bob = new() { Name = "Bob", Age = 40 };
        Person cleo = new() { Name = "Cleo", Age = 9 };
        // Aged 10, Dan is neither grown nor below 9.5, so both conditions fail and he is just
        // greeted. Bob, 40, is the older of his friends.
        Person dan = new()
        {
            Name = "Dan",
            Age = 10,
            Friends = [cleo, bob],
        };
        var errors = new List<FlowError>();
        var graph = new FlowGraph(new("ann", Text), Vocabulary(), errors);
        var diary = new List<string>();
        Assert.Empty(errors);
        // Variables are filled after parsing and before Run, since the parser needs only their
        // types.
        graph["diary"] = diary;
        graph["Ann"] = new Person { Name = "Ann", Friends = [bob, cleo, dan] };
        graph.Run();
        // Bob is grown and said twice, then has no friends: "nobody" and an empty entry, which
        // shows as a double space. Cleo is a child and gives her index 1, then the same pair. Dan
        // adds only his oldest friend's age, 40.
        Assert.Equal("begin Bob Bob nobody  1 nobody  40 end", string.Join(' ', diary));
    }

    [Theory]
    [InlineData("Sya What=1", "there is no node 'Sya', did you mean 'Say'?")]
    [InlineData("Say Wat=1", "Say needs What, and no step above gives one: write What=...")]
    [InlineData("Say What=1 time=2", "Say has no 'time', did you mean 'times'?")]
    [InlineData("Say What=1 times=two", "times cannot be two")]
    [InlineData("Say What=1 loud", "unexpected 'loud': write NAME=VALUE")]
    [InlineData("Say What=1 What=2", "What is given twice")]
    [InlineData("Say What=An.name", "unknown name 'An', did you mean 'Ann'?")]
    [InlineData("Say What=Ann.agee", "Ann has no 'agee', did you mean 'age'?")]
    [InlineData("Oldest Who=diary", "Who cannot be diary")]
    [InlineData("do gret", "there is no part 'gret', did you mean 'greet'?")]
    [InlineData("each Who in Ann", "Ann is not a list")]
    [InlineData("each Who of Ann.friends", "write 'each NAME in LIST'")]
    [InlineData("if Ann.name > 3", "only numbers can be compared by '>'")]
    [InlineData("if Ann.age == 3", "'==' is not a comparison: use = != < <= > >=")]
    [InlineData("if Ann.age", "'Ann.age' is not a condition: write VALUE >= VALUE, FLAG or not FLAG")]
    [InlineData("else", "there is no 'if' right above this 'else'")]
    [InlineData("Found: Say What=1", "the step above has no exit 'Found'")]
    public void AnErrorNamesItsLineAndSuggestsAFix(string step, string reason)
    {
        var errors = new List<FlowError>();
        _ = new FlowGraph(
            new("ann.flow", $"start\n    do greet\n\n    {step}\n\npart greet\n    Say What=1"),
            Vocabulary(),
            errors
        );
        // The cases write single quotes to stay readable, while the messages have double ones.
        // Comparing the whole list also proves that one mistake gives one error.
        Assert.Equal([$"ann.flow:4: {reason.Replace('\'', '"')}"], errors.Select(error => $"{error}"));
    }

    [Fact]
    public void ErrorsInPartsAndExitsAreReportedOnce()
    {
        const string Text = """
            start
                do greet
                do greet
                Oldest Who=Ann
                    Fuond: Say What=1
                    Say What=2
            part greet
                Say
                do greet
            part forgotten
            begin
            """;
        var errors = new List<FlowError>();
        _ = new FlowGraph(new("ann", Text), Vocabulary(), errors);
        Assert.Equal(
            [
                "ann:11: expected \"start\" or \"part NAME\", but found \"begin\"",
                "ann:8: Say needs What, and no step above gives one: write What=...",
                """ann:9: the part "greet" calls itself""",
                """ann:5: there is no exit "Fuond" here, did you mean "Found"?""",
                "ann:6: name the exit for this step: Found, Alone",
                "ann:10: the part \"forgotten\" is never used",
            ],
            errors.Select(error => $"{error}")
        );
    }
}
