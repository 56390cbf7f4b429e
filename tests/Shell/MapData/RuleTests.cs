/*
 * Pins down the nested arrays that checks, operations, schedules, tasks and events are sent as.
 * The builders come from a StandardExecutor on map "m1", and their output is turned into one line
 * of text by Show, which other tests share. Some tests also pass the arrays through Wire, so that
 * the text shows what arrives and not just what was built.
 */
namespace Hexmarch.Tests;

using Kiv.Halvex.Network;
using Kiv.MapData;
using DataType = Kiv.MapData.DataType;

/// <summary>The arrays that rules travel as. In the expected texts, packed records stand in angle brackets.</summary>
public sealed class RuleTests
{
    private static readonly DataType Town = new(1);
    private static readonly BaseData Ash = new(Town, "ash");
    /// <summary>
    /// This object is known by its cell instead of a name, and is written as [2 0382].
    /// </summary>
    private static readonly BaseData Hill = new(new(2), new Vector2Int(3, -2));

    private readonly StandardExecutor _map = new() { CurrentMapNoId = "m1" };

    [Fact]
    public void ChecksAreGroupedAndReadBackAsTheyTravel()
    {
        // Conditions belong to the last And, and Or opens a new alternative. "idle" gets no
        // condition, so it leaves no trace in the text.
        var checks = _map.C()
            .And(Town, "idle")
            .Or()
            .And(Town, "a")
            .Exist()
            .And(Town, "b")
            .Data("k", 3, CheckIntMode.Less)
            .Sorted("rank", 1, 2, CheckSortedMode.Greater)
            .Or()
            .And(Town, "c")
            .Sustain("s", 4, 5, CheckExistMode.NoExist)
            .Set("e", 6, (CheckExistMode)2);
        const string Expected =
            "[[[[1 a] [[1 '' 0 nil]]] [[1 b] [[8 k 0 3] [16 rank 1 2]]]] [[[1 c] [[19 s 4 5] [0 e 0 6]]]]]";
        var sent = Wire.Encode(Positional.TwoArray(checks.Data()));
        Assert.Equal(Expected, Show(Wire.Require<object?[]>(sent)));
        // Parsing the sent bytes and writing them out again must give the same text, so nothing is
        // lost on the way.
        Assert.Equal(Expected, Show(Positional.TwoArray(_map.C().Parse(Wire.Require<object?[]>(sent)).Data())));
    }

    [Fact]
    public void OperationsAreListedAsTheyCloseAndASharedCheckServesEachOfThem()
    {
        var exists = _map.C().And(Town, "a").Exist().Alloc();
        // The deletion is complete at once and is listed first, while the update of Ash stays open
        // for further changes until the next Update closes it. The last Update gets no changes and
        // is left out.
        var batch = _map.O()
            .From(Ash)
            .Target(Hill)
            .Update(Ash, check: exists)
            .ChangeList("bag", -1, 9)
            .IncrDataGreater("gold", -5, greater: 0)
            .ResetSchedule("tick", 1.5f, delay: 2)
            .AddLink("road", Town, "b", reverse: true)
            .Delete(Hill, exists)
            .Update(Hill)
            .SendMessage(null, 7, null)
            .Content();

        const string Checks = "[[[[1 a] [[1 '' 0 nil]]]]]";
        // Seconds travel as milliseconds with the delay first: 2 and 1.5 become 2000 and 1500. The
        // list change at -1 is absent.
        const string Changes = "[[gold 0 -5 12] [tick 2000 1500 31] [road 1 b 44]]";
        const string Operations = $"[[3 <[nil 2 0382 {Checks}]>] [2 <[nil [1 ash] {Changes} nil {Checks}]>]]";
        Assert.Equal($"['' m1 [] [1 ash] [2 0382] {Operations} [nil [7 <> []] <>]]", Show(batch.Object()));
        // Reading the batch must not use it up, so the second call gives the same text.
        Assert.Equal(Show(batch.Object()), Show(batch.Object()));

        // Whichever builders the pools hand out next, they are empty.
        Assert.All(Enumerable.Range(0, 8), _ => Assert.Empty(CheckBuilder.Get().Data()));
        // Not even the map's name may be carried over from the batch built before.
        Assert.All(
            Enumerable.Range(0, 8),
            _ => Assert.Equal("['' '' [] nil nil [] nil]", Show(OperateBuilder.Get().Content().Object()))
        );
    }

    [Fact]
    public void SchedulesTasksAndEventsNestInEachOther()
    {
        // The task becomes an event that the schedule repeats, so its record sits packed inside
        // the schedule's own, which is packed again inside event 8.
        var task = _map.T().From(Ash).One(4, new TaskDemo()).ToEvent().Bind(6);
        var schedule = _map.S().Bind(Town, "ash", "tax", time: 50, delay: 3).Repeat(10, task, endDelay: 90);
        Assert.Equal(
            "[8 3 <[[] nil [1 ash] 2 tax 50 <[10 90 [2 <[[] [1 ash] 4 C0]> 6]]> 3]>]",
            Show(schedule.ToEvent().Bind(8).Item().Object())
        );

        var events = _map.E().Event().AddEvent(1);
        // Events with a target are gathered under it: 2 and 3 both go to "b" as 0203, while 1 has
        // no target and stands apart as 01.
        events.AddEvent(Town, "b", 2).AddEvent(3);
        Assert.Equal(
            "[[5 <[[1 ash] 0 4 <[[] 01 [[[1 b] 0203]]]>]>]]",
            Show(Positional.Array(_map.O().Event(Ash, events).Data()))
        );
        // Without a call to Event first there is nothing to add to.
        Assert.Throws<InvalidOperationException>(() => _map.E().AddEvent(1));
    }

    [Fact]
    public void RecordsWriteWhatIsMissingInItsAgreedForm()
    {
        var touch = new TouchScheduleContent(new(2))
        {
            Times = 1,
            NoPosition = true,
            Target = new(Town, 5),
        };
        var create = new CreateOperateData
        {
            Data = Ash,
            Infos = new SortedData("top", 5),
            Dependents = new() { ["ignored"] = new("home", Hill) },
        };
        (SubmitData Record, string Expected)[] cases =
        [
            (new ShowDataNode(null, 3, null, null), "['' 3 '' <>]"),
            (new InlineDataNode("a", Identity: 1, DataType: 2, new(3, 4)), "[a 1 2 0304 {}]"),
            (new MapInit(null, null, null), "[[] [] <>]"),
            (
                new MoveScheduleContent(new(7)) { Plan = [new(1, 2)], Touch = touch },
                "[[0102] 0 [] 0 0 0 [] 0 7 <> 0000 [1 <> 2 <> [1 5] nil]]"
            ),
            (create, "[nil [1 ash] <> nil [top 5] nil nil [[home [2 0382]]] [] []]"),
            (OperateBuilder.ResetData(Ash, Town, 9, scene: "s"), "[[1 ash] [1 9] nil nil [] [] [] s]"),
            (Sustain.Read(new([1, null, 1000, 61000, true, null])), "[1 nil 1000 61000 True '']"),
        ];
        Assert.All(
            cases,
            one => Assert.Equal(one.Expected, Show(Wire.Require<object?[]>(Wire.Encode(one.Record.Object()))))
        );
    }

    /// <summary>
    /// Near 1.8 billion a float can only step by 128, so the 30 seconds between the two times
    /// survive only if they are subtracted as whole numbers.
    /// </summary>
    [Fact]
    public void ATransmitKeepsItsSecondsAtTodaysDates() =>
        Assert.Equal(30, Transmit.Read(new([1, null, 1_800_000_001L, 1_800_000_031L, 0, true])).AllTime());

    /// <summary>
    /// The order of the cases matters: empty bytes are caught before the first byte is looked at.
    /// Bytes that start with 0x90 to 0x9F are opened as a packed array, so plain bytes starting
    /// like that cannot be shown; others, such as 0382 for a cell, fall through to Recorder.
    /// </summary>
    internal static string Show(object? value) =>
        value switch
        {
            "" => "''",
            byte[] and [] => "<>",
            byte[] bytes when bytes[0] is >= 0x90 and <= 0x9F => $"<{Show(Wire.Require<object?[]>(bytes))}>",
            object?[] items => $"[{string.Join(' ', items.Select(Show))}]",
            System.Collections.IDictionary { Count: 0 } => "{}",
            _ => Recorder.Show(value),
        };
}
