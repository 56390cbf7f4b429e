/*
 * Runs fights on the real centre module without a map or a client. The arena is at once a logic
 * module, the core that the centre calls back and the source of ability data. A test adds units,
 * then Run advances the frames; HandleAction passes commands to the centre, and Play lets time act
 * on directs, buffs and areas. The callbacks write to Log, and Hash condenses the state of the
 * units. All definitions come from Tables, which builds them in code.
 */
namespace Hexmarch.Tests;

using global::Core;
using global::Core.Basics;
using global::Core.Defines;

/// <summary>
/// A minimal match for testing the centre module: its troops only use directs. Every report and message is logged as
/// "time who what".
/// </summary>
public sealed class Arena : LogicModule, CenterCore, AbilityData
{
    public const int Arrow = 21;
    public const int Laser = 22;
    public const int Curse = 23;
    public const int Trap = 24;
    public const int Praise = 25;
    public const int Poison = 7;
    public const int Rage = 8;

    private readonly global::Core.Core _core = new("Arena");
    private readonly DefineModule _defines = Tables();
    /// <summary>
    /// The last frame played. It is kept between calls of Run, so a later call goes on from there.
    /// </summary>
    private int _frame;

    /// <summary>
    /// The definitions are registered before the modules. The seed needs the frame module, which
    /// this constructor does not set itself, so it waits until the core is initialized.
    /// </summary>
    public Arena(int seed = 0)
    {
        _core.RegisterSharedModule(_defines);
        Center = _core.RegisterModule(new CenterModule());
        _core.RegisterModule(this);
        _core.Initialize();
        _frameModule!.SetSeed(seed);
        Center.BindCore(this);
    }

    public CenterModule Center { get; }
    public List<Unit> Units { get; } = [];
    public List<Area> Areas { get; } = [];
    public List<string> Log { get; } = [];

    /// <summary>
    /// The id must be one of the direct constants above, from Arrow to Praise.
    /// </summary>
    public DirectDefine Direct(int id) => _defines.Get<DirectDefine>(id)!;

    public void End() => _core.Destroy();

    /// <summary>
    /// The name serves as the id, and FindUnit returns the first match, so names must be unique.
    /// </summary>
    public Unit Add(string name, int x, int y, int side, int health = 100)
    {
        var unit = MakeUnit();
        unit.IdProp.Id = name;
        unit.IdProp.Account = side;
        unit.MapProp = new(new Vector2Int(x, y)) { Key = "soldier", Identity = side };
        unit.UpdateEffect(null);
        // Set after UpdateEffect, so that the unit starts with the given health whatever the
        // effect worked out.
        unit.BattleProp.Health = unit.BattleProp.AllHealth = health;
        Units.Add(unit);
        return unit;
    }

    /// <summary>
    /// The limit is a point in time, not a duration. With frames of 200, Run(1000) plays frames 1
    /// to 5, and a second Run(1000) plays none. The callback gets the number of the frame about to
    /// be played; without one, the frame has no commands.
    /// </summary>
    public Arena Run(int until, Func<int, object?[]>? commands = null)
    {
        while (_frame * FrameTime < until)
            _frameModule!.AdvanceFrameDirectly(++_frame, commands?.Invoke(_frame) ?? []);
        return this;
    }

    /// <summary>A command is [source, direct, target].</summary>
    public override string HandleAction(object?[] data)
    {
        // An id that no unit has reaches the centre as null.
        Center.ExecuteDirect((int)data[1]!, FindUnit(data[0]), FindUnit(data[2]), null);
        return "";
    }

    public override void Play()
    {
        // Delayed directs come first, so a unit that they kill gets no buff step in this frame.
        Center.ProcessDelayedDirects();
        foreach (var unit in Units.ToArray())
        {
            if (!unit.IsDead())
                Center.ExecuteBuff(unit);
        }

        // CreateArea and DestroyArea change this list. Looping over a copy lets them do so during
        // a refresh without an exception.
        foreach (var area in Areas.ToArray())
            Center.RefreshArea(area);
    }

    /// <summary>
    /// Goes by the order in which units were added, so two arenas are comparable only if they add
    /// them alike. Dead units still count, because nothing here takes them out; positions are left
    /// out. A unit with 90 health, attack 10 and poison adds "90 10 7".
    /// </summary>
    public int Hash() =>
        StableHash.Of(
            string.Join(
                ' ',
                Units.Select(unit =>
                    $"{unit.BattleProp.Health} {unit.AbilityProp.Attr.Attack} {string.Join(',', unit.AbilityProp.BuffAbilityExtend.GetBuffIds())}"
                )
            )
        );

    // CenterTools
    public Unit? FindUnit(object? id) => Units.Find(unit => unit.IdProp.Id == id as string);

    /// <summary>
    /// Only units can be looked up here; the other kinds are never found.
    /// </summary>
    public Build? FindBuild(object? id) => null;

    public Area? FindArea(object? id) => null;

    public Item? FindItem(object? id) => null;

    public Account? FindAccount(object? id) => null;

    public Node? FindNode(object? id) => null;

    /// <summary>
    /// Links the unit to the arena for its ability data, but does not put it into Units; Add does
    /// that.
    /// </summary>
    public Unit MakeUnit()
    {
        var unit = new Unit(_defines);
        unit.AbilityProp.abilityData = this;
        return unit;
    }

    public Build MakeBuild() => new();

    public Area MakeArea() => new();

    public Item MakeItem() => new();

    public Account MakeAccount() => new();

    /// <summary>
    /// The position is not used: the direct's own check alone decides who is a target.
    /// </summary>
    public IReadOnlyList<CoreData> FindTargets(CoreData self, Vector2Int position, DirectDefine direct) =>
        Units.FindAll(unit => direct.Valid(self, unit));

    public void ExecuteCustomDirect(string key, string value, DirectDefine direct, CoreData source, CoreData? target) =>
        Note(source, $"{key}={value} at {target?.GetId()}");

    public void ExecuteCreateDirect(
        int createType,
        int createValue,
        Vector2Int position,
        DirectDefine direct,
        CoreData source,
        CoreData target
    ) { }

    /// <summary>
    /// Logged under the target, not the attacker. Without an attacker the text ends after "by ".
    /// </summary>
    public void OnHealthChange(CoreData? attacker, CoreData? target, int value, bool isDamage) =>
        Note(target, $"{(isDamage ? "loses" : "gains")} {value} by {attacker?.GetId()}");

    // AbilityData: every troop has attack 10 and up to 100 health.
    public AbilityOwner? GetAbilityInstance(DefineData data) => null;

    public TargetEffects<string> GetSourceEffect(int dataType, string key, int source, AbilityItem[] items) => [];

    public AbilityEffect BaseEffect() => new StrategyEffect(_defines);

    public void FillOwner(CoreData instance, AbilityOwner owner) { }

    public void ProcessEffect(CoreData instance, AbilityEffect effect) { }

    // CoreMapHandle
    public void UpdateUnit(Unit unit, UpdateResult? result)
    {
        unit.UpdateEffect(result);
        Note(unit, string.Join('+', result!.GetFields().Concat(result.GetExtends())));
    }

    public void MessageUnit(Unit unit, EventMessage message) =>
        Note(
            unit,
            message.Content switch
            {
                SkillMessage skill =>
                    $"casts {skill.SkillId} at {string.Join(',', skill.TargetList.Select(target => target.GetId()))}",
                ChangeMessage change => $"{change.Change.type} {change.Change.value}",
                _ => $"{message.Event}",
            }
        );

    /// <summary>
    /// Play refreshes an area only while it is in this list.
    /// </summary>
    public void CreateArea(Area area) => Areas.Add(area);

    public void MessageArea(Area area, EventMessage message) => Note(area, $"{message.Event}");

    public void DestroyArea(Area area) => Areas.Remove(area);

    /// <summary>
    /// The empty methods from here on leave no trace, not even in the log.
    /// </summary>
    public void CreateNode(Node node) { }

    public void CreateUnit(Unit unit) { }

    public void CreateBuild(Build build) { }

    public void CreateItem(Item item) { }

    public void UpdateNode(Node node, UpdateResult? result) { }

    public void UpdateBuild(Build build, UpdateResult? result) { }

    public void UpdateItem(Item item, UpdateResult? result) { }

    public void UpdateArea(Area area, UpdateResult? result) { }

    public void MessageNode(Node node, EventMessage message) { }

    public void MessageBuild(Build build, EventMessage message) { }

    public void MessageItem(Item item, EventMessage message) { }

    public void DestroyNode(Node node) { }

    public void DestroyUnit(Unit unit) { }

    public void DestroyBuild(Build build) { }

    public void DestroyItem(Item item) { }

    /// <summary>
    /// Without a subject the name stays empty, which leaves two spaces in a row.
    /// </summary>
    private void Note(DefineData? who, string what) => Log.Add($"{_core.RunTime} {who?.GetId()} {what}");

    /// <summary>
    /// Attribute group 1 damages the target by the caster's attack; group 2 damages a buff's bearer by a parameter.
    /// </summary>
    private static DefineModule Tables()
    {
        var defines = new DefineModule();
        // The last number is the base value: 100 for allHealth and 10 for attack. Group 1 and Rage
        // refer to attack by its id, 3.
        defines.SetAttrs([
            new object?[] { 1, 2, "health", false, true, 0 },
            new object?[] { 2, 2, "allHealth", false, true, 100 },
            new object?[] { 3, 2, "attack", false, true, 10 },
        ]);
        // The first entry of "from" says whose value is read, the second which one; "change" says
        // who is changed and how.
        object?[] Group(int id, object?[] from, params object[] change) =>
            [
                id,
                2,
                2,
                new object?[]
                {
                    new object?[]
                    {
                        change,
                        null,
                        new object?[] { new object?[] { 0, (int)AttrComputeAction.Equal, from[0], from[1] } },
                    },
                },
            ];
        // Group 1 reads attribute 3 of the first party and takes it from the second's health.
        // Group 2 reads runtime parameter 0 and takes it from the first's own health.
        defines.Register<AttrGroupDefine>([
            Group(1, [(int)AttrComputeTarget.First, 3], (int)AttrTarget.Second, (int)ChangeType.SubHealth, 0, 9),
            Group(2, [(int)AttrComputeTarget.Runtime, 0], (int)AttrTarget.First, (int)ChangeType.SubHealth, 0, 9),
        ]);
        // Event(2, 4) gives [[[2, [4]]]]: group 2 with 4 as its parameter 0.
        object?[] Event(int group, params object[] param) => [new object?[] { new object?[] { group, param } }];
        // Fields count by position, with speed at 4, cast at 9, plan at 17 and the event at 22, so
        // the fillers between them must stay.
        object?[] Skill(int id, SkillPlan plan, int speed, float cast) =>
            [
                id,
                null,
                0,
                0,
                speed,
                0,
                1,
                0,
                0,
                cast,
                0,
                0,
                0,
                0,
                0,
                0,
                0,
                (int)plan,
                0,
                0,
                0,
                true,
                Event(1),
                null,
                null,
            ];
        // Both skills run group 1 and so hit with the caster's attack; they differ in plan, speed
        // and cast time.
        defines.Register<SkillDefine>([Skill(11, SkillPlan.Shoot, 5, 0.5f), Skill(12, SkillPlan.Laser, 0, 0)]);
        object?[] Buff(int id, int interval, int lasts, object?[]? effect, object?[]? events) =>
            [id, null, interval, lasts, false, effect, true, events, null, null, 0, 0, null, false, false, false, 0, 0];
        // Poison runs group 2 with 4, so each time it takes 4 health from its bearer. Rage has no
        // event and only an effect on attribute 3, attack.
        defines.Register<BuffDefine>([
            Buff(Poison, 1, 3, null, Event(2, 4)),
            Buff(Rage, 0, 2, [new object?[] { 3, 5 }], null),
        ]);

        object?[] all = [new object?[] { (int)DefineType.UnitByte, null }];
        DirectDefine At(int id, TargetModeDefine mode, TargetIdentityDefine whom, params object[] what)
        {
            // Only five of the 26 fields are filled. Whatever else a direct needs is set on the
            // finished object below.
            var row = new object?[26];
            row[0] = id;
            row[12] = (int)whom;
            row[16] = (int)mode;
            row[20] = what;
            row[25] = all;
            var direct = defines.Make<DirectDefine>();
            direct.FromData(row);
            return direct;
        }
        // Names skill 11 first and then the buff. Curse has 0 in the place of the skill.
        var arrow = At(Arrow, TargetModeDefine.Range, TargetIdentityDefine.Enemy, 11, Poison);
        arrow.CoolTime = 3000;
        var trap = At(
            Trap,
            TargetModeDefine.Single,
            TargetIdentityDefine.Enemy,
            0,
            1,
            new object[] { 1, 0, 1 },
            0,
            Poison
        );
        trap.Mode = DirectMode.Release;
        trap.ReleaseType = ReleaseType.MapArea;
        trap.SustainedTime = 1000;
        var praise = At(Praise, TargetModeDefine.Single, TargetIdentityDefine.Partner, 0, 0, "praise", "loud");
        praise.Mode = DirectMode.Custom;
        DirectDefine[] directs =
        [
            praise,
            arrow,
            At(Laser, TargetModeDefine.Single, TargetIdentityDefine.Enemy, 12, Rage),
            At(Curse, TargetModeDefine.Self, TargetIdentityDefine.Self, 0, Poison),
            trap,
        ];
        // Each row holds only an index, and the factory returns the finished object at that place:
        // [1] gives the arrow. This keeps what was set after FromData.
        defines.Register([.. directs.Select((_, i) => new object?[] { i })], row => directs[(int)row[0]!]);
        return defines;
    }
}
