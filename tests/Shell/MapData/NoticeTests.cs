/*
 * Feeds encoded notices to ChessService's listener and checks the objects that come out, then how
 * a FieldsDefine carries them into the fields of a game object. The constructor joins a map with
 * the test itself as the listener, whose methods collect everything in _heard. Notice and Receive
 * build the bytes, and Town is a small game object that takes the changes. The last two tests
 * cover references between definitions and the lists addressed by number.
 */
namespace Hexmarch.Tests;

using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using Kiv.MapData;
using Kiv.MapData.Strategy;
using DataType = Kiv.MapData.DataType;
using UpdateProp = Kiv.MapData.UpdateProp;

/// <summary>Notices of the feed, from their bytes to the game's objects.</summary>
public sealed class NoticeTests : ShellTest, ChessDataListener
{
    /// <summary>
    /// A cell is a byte for x and one for y, with the top bit as the sign: 0x82 is -2, so this is
    /// (3, -2).
    /// </summary>
    private static readonly byte[] Cell = [3, 0x82];
    private static readonly object?[] Alarm = [1, 9, null, new object[] { Cell }, true];

    private readonly List<object> _heard = [];

    public NoticeTests()
    {
        // Joining is expected to succeed without a server, which holds only in offline mode.
        Assert.True(Kiv.Halvex.Client.OfflineMode);
        ChessService.Join("world", new(8, 8), this, Assert.True);
    }

    [Fact]
    public void EveryKindOfNoticeIsReadAndADamagedOneCostsOnlyItself()
    {
        object?[] node = [1, "a", new object?[] { 0, Cell, null, null, null, null, null, null }];
        // Good and damaged entries alternate. An empty entry, one without a body, a gap within the
        // batch, a record that is too short, a destroy that starts with 70000 and an unknown kind
        // must all vanish without taking their neighbours along.
        Receive(
            null,
            new object?[] { 4, null },
            Notice(ChessNotice.OnBatchData, node, null, node),
            Notice(ChessNotice.OnCreateData, 1, "short"),
            Notice(ChessNotice.OnDestroyData, 70000, 1, "too far", Cell),
            Notice((ChessNotice)99),
            Notice(ChessNotice.OnMoveData, 0, 1, 7, null, new byte[] { 1, 1 }, Cell),
            Notice(ChessNotice.OnDestroyData, 0, 1, "a", Cell, null),
            Notice(ChessNotice.OnSingleNode, 0, 1, Cell, null),
            Notice(ChessNotice.OnMessage, 1, "a", Alarm)
        );

        var at = new Vector2Int(3, -2);
        // Collection demands exactly these six in this order: two from the batch, then the move,
        // the removal, the single node and the message.
        Assert.Collection(
            _heard,
            first => Assert.True(first is ChessSingleData { Id: "a", Time: 1234 }),
            second => Assert.Equal(at, ((ChessSingleData)second).Data.Position),
            moved => Assert.True(moved is MoveData { Data.IsExist: false, Current.Y: 1, Position.Y: -2 }),
            gone => Assert.Equal(new DestroyData(0, 1, "a", at, null, 1234), gone),
            changed => Assert.Equal(at, ((UpdateNode)changed).Id),
            message => Assert.Equal([at], ((ReceiveMessage)message).Message.ParseParamsToVector2())
        );
    }

    [Fact]
    public void StateAndChangesReachTheFieldsByTheNumbersOfTheirChannel()
    {
        var town = new Town();
        object[] stock = [new object[] { 1, 50 }];
        // Values go to the fields by their place: "Ash" to name, 10 to health and 2 to owner.
        // "beyond" finds no field and is dropped.
        object?[] state = [0, Cell, new object[] { "Ash", 10, 2, "beyond" }, new[] { stock }, null, null, null, Alarm];
        // Each row starts with the number of its field within its channel. Health goes to 11 and
        // then 12, stock gets 5 under number 2, guards gain "x" and "y" and lose "x" again, and
        // posts end with only the cell (0, 0). Rows numbered 9, 4, 3 or -1 match nothing and are
        // passed over.
        object?[] change =
        [
            Rows([0, 11], [0, 12], [9, 1]),
            null,
            Rows([0, 0, 2, 5], [4, 0, 0, 0]),
            Rows([0, true, "x"], [0, true, "y"], [0, false, "x"], [3, true, "z"], [-1, true, "z"]),
            Rows([0, true, 1]),
            Rows([0, true, Cell], [0, true, new byte[2]], [0, false, Cell]),
            null,
        ];
        Receive(
            Notice(ChessNotice.OnCreateData, 1, "a", state),
            Notice(ChessNotice.OnUpdateData, 0, 1, "a", change, Cell)
        );

        var result = town.Define.CreateRender(town, ((ChessSingleData)_heard[0]).Data);
        Assert.Equal("name->health->owner->:stock->[]:::", result.ToString());
        // Number 7 was never sent, but the whole stock was set anew, so any number in it counts as
        // changed.
        Assert.Equal(
            (2, 9, true),
            ((int)town.GetField("owner")!, (int)town.Message!.Event, result.IsChangeExtend("stock", 7))
        );
        Assert.Equal(Cell, town.GetField(DefineBase.Position));

        town.Define.UpdateNotice(town, ((UpdateData)_heard[1]).Data);
        // The same result object is read again, as Town hands out a single one; it now tells only
        // of the update. Health shows 10, the value before the first of its two changes.
        Assert.Equal("health->10:stock->[0]:000::000", result.ToString());
        // The stock is the 50 from the state plus the 5 from the change.
        Assert.Equal(("Ash", 12, 55), (town.GetField("name"), town.GetField("health"), town.Stock.Total()));
        Assert.Equal(["y"], town.Guards);
        Assert.Equal([new MapNode("", Vector2Int.Zero)], town.Posts);
    }

    [Fact]
    public void AReferenceIsKnownFromBothSides()
    {
        // Town's constructor has already bound guards to type 2. This second binding names type 9,
        // which is not in the registry, and only the first one is left after Init.
        var town = new Town().Define.SetPosition(true).BindBeDepend("guards", new(9), "other", isChess: false);
        var army = new FieldsDefine(new(2), "army");
        // Both definitions must be registered before either Init, since each side looks up the
        // other.
        Dictionary<byte, FieldsDefine> registry = new() { [1] = town, [2] = army };
        town.Init(registry);
        army.Init(registry);

        var reference = Assert.Single(town.BeDepends);
        Assert.Equal((true, false), (reference.BeDependIsPosition, reference.DependIsPosition));
        Assert.Equal(new DependDefine(reference, IsPosition: true), army.DependMap["home"]);
    }

    [Fact]
    public void ADynamicListGoesByPositionOrByNumber()
    {
        var list = new DynamicList([new(5, "12")]) { [3] = 7 };
        // Int and the indexer go by position, GetValue by number. The item numbered 5 is first, so
        // Int(0) is 12, while position 5 is past the end and gives 0.
        Assert.Equal((12, 0, 7, 19), (list.Int(0), list[5], list.GetValue(3), list.Total()));
        Assert.Equal((false, false, true), (list.Bool(0), list.Bool(1), list.Bool(3)));
        // Dropping the first item moves the rest down, so the 7 from position 3 is read at
        // position 2.
        list.Delete(5);
        Assert.Equal("7", list.String(2));
        Assert.Equal([3, -1, 70000], DynamicIntArray.Parse(DynamicIntArray.Format([3, -1, 70000])));

        var names = new GOD(new[] { "hp", "atk" });
        Assert.Equal([-1, 0], names.List("def", "hp"));
        // The value takes the place of "hp"; "atk" has none and is filled with an empty item under
        // its own number.
        Assert.Equal([5, new ExtendItem(1, null)], names.Merge([5]));
    }

    void ChessDataListener.OnMoveData(MoveData data) => _heard.Add(data);

    void ChessDataListener.OnUpdateData(UpdateData data) => _heard.Add(data);

    void ChessDataListener.OnDestroyData(DestroyData data) => _heard.Add(data);

    void ChessDataListener.OnCreateData(ChessSingleData data) => _heard.Add(data);

    void ChessDataListener.OnSingleNode(UpdateNode data) => _heard.Add(data);

    void ChessDataListener.OnMessage(ReceiveMessage data) => _heard.Add(data);

    private static object?[][] Rows(params object?[][] rows) => rows;

    /// <summary>
    /// Each record is packed into bytes of its own inside the entry, followed by the time that
    /// shows up as 1234 in the objects.
    /// </summary>
    private static object[] Notice(ChessNotice notice, params object?[] record) =>
        [(byte)notice, Wire.Encode(record), 1234L];

    private static void Receive(params object?[] entries)
    {
        var frame = new Servers.Frame(0, Wire.Encode(entries)).ToBytes();
        // The listener must accept the frame even if some of its entries are damaged.
        Assert.True(
            ChessService.Listener.OnAcceptAsync((byte)ChessEvent.OnNotice, MessageReader.FromDatagram(null, frame)!)
        );
    }

    private sealed class Town : BaseData, DataInfo, DefineFieldInf
    {
        private readonly Dictionary<string, object?> _fields = [];
        private readonly UpdateResult _result = new();

        public Town()
            : base(new(1), "a")
        {
            Define = new FieldsDefine(new DataType(1), "town")
                .Bind("own", this)
                .BindBeDepend("guards", new(2), "home", true);
            // Runs after the definition has been built on this object, whose lists already exist
            // because initialisers come before the constructor's body.
            new FieldsDefineManager().BindChess("flag", "owner").Finish(Define);
        }

        public FieldsDefine Define { get; }
        public DynamicList Stock { get; } = new();
        public List<string> Guards { get; } = [];
        public List<MapNode> Posts { get; } = [];
        public EventMessage? Message { get; private set; }

        public void DefineField(FieldsDefine define) =>
            define
                .BindChessOther("owner")
                .BindChess("name", "health")
                .BindNotice("health")
                .BindChessExtend("stock")
                .BindNoticeExtend("stock");

        public object? GetField(string key) => _fields[key];

        /// <summary>
        /// Returns whether the value differs from the old one, which is null for a field not set
        /// before. The new value is stored either way.
        /// </summary>
        public bool UpdateField(string key, object? value, out object? previous)
        {
            previous = _fields.GetValueOrDefault(key);
            _fields[key] = value;
            return !Equals(previous, value);
        }

        public void UpdateExtend(string extend, UpdateExtendTotal total, UpdateResult result)
        {
            // The reset comes first, so that changes in the same notice land on the new contents.
            // Null means that the list stays as it is.
            if (total.Reset is not null)
                Stock.Reset(total.Reset);
            total.List.ForEach(change => Stock[change.No] = change.Value);
        }

        public IEnumerable<PropDefineData> Inherits() => [];

        public UpdateProp Receive(string propType) => this;

        public UpdateResult GetResult() => _result;

        public void SetMessage(EventMessage message) => Message = message;

        /// <summary>
        /// Hands out the list itself, so the rows for guards are written straight into Guards.
        /// </summary>
        public List<string> ListId(BeDependDefine define) => Guards;

        /// <summary>
        /// Null states that there is no list of numbers here, and a row for it must then do no
        /// harm.
        /// </summary>
        public List<int>? ListNo(BeDependDefine define) => null;

        public List<MapNode> ListNode(BeDependDefine define) => Posts;
    }
}
