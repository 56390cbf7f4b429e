namespace Core;

using global::Core.Basics;
using global::Core.Defines;
using Hexmarch;

/// <summary>
/// Times buffs and areas, casts directs, lands their hits and applies the battle module's results to the match. The
/// rule engine drives it every frame.
/// </summary>
public partial class CenterModule : ModuleBase, BattleCore
{
    [Inject]
    private DefineModule? _defineModule = null;

    [Inject]
    private BattleModule? _battleModule = null;

    [Inject]
    private FrameModule? _frameModule = null;
    private CenterCore? _centerCore;
    private Func<int, BuffDefine?>? _buffRows;

    /// <summary>
    /// Redirects messages for a player side, which has no position on the map. Without it they are dropped.
    /// </summary>
    public Func<Account, CoreData?>? AccountMessageRedirect;

    public override string Key => "Center";
    public override int Priority => 50;

    private int Now => Core?.RunTime ?? 0;

    public override void OnInit()
    {
        _battleModule?.BindCore(this);
        _delayedTasks.Clear();
        BuffCenter.GetBuffDefine = _buffRows = id => _defineModule?.Get<BuffDefine>(id);
    }

    public override void OnDestroy()
    {
        // Another match in this process may have installed its own look-up.
        if (BuffCenter.GetBuffDefine == _buffRows)
            BuffCenter.GetBuffDefine = null;
        _buffRows = null;
        _centerCore = null;
        _defineModule = null;
        _battleModule = null;
        _frameModule = null;
        _delayedTasks.Clear();
    }

    public void BindCore(CenterCore? core) => _centerCore = core;

    public BattleObject CreateBattleObject(CoreData obj) => new(obj);

    public Vector2Int GetPosition(CoreData data) => data.GetPosition();

    /// <summary>Null for objects without abilities.</summary>
    public AbilityProp? GetAbilityProp(DefineData? info) =>
        info switch
        {
            FightingObject fighter => fighter.AbilityProp,
            Area area => area.AbilityProp,
            Account side => side.AbilityProp,
            _ => null,
        };

    /// <summary>Whether the object is null or dead.</summary>
    public bool CheckData(CoreData? data) => data is null || data is FightingObject fighter && fighter.IsDead();

    public void SendMessage(CoreData? data, EventMessage message)
    {
        if (data is Account side)
            data = AccountMessageRedirect?.Invoke(side);
        switch (data)
        {
            case Build build:
                _centerCore?.MessageBuild(build, message);
                break;
            case Unit unit:
                _centerCore?.MessageUnit(unit, message);
                break;
            case Area area:
                _centerCore?.MessageArea(area, message);
                break;
        }
    }

    public void SendMessageToObject(BattleObject? obj, EventMessage message) => SendMessage(obj?.Data, message);

    /// <summary>Reports a change of a building or a troop. Other objects are ignored.</summary>
    private void Report(CoreData? data, UpdateResult result)
    {
        if (data is Build build)
            _centerCore?.UpdateBuild(build, result);
        else if (data is Unit unit)
            _centerCore?.UpdateUnit(unit, result);
    }

    /// <summary>The wrapped object, or else the match's object with its id.</summary>
    private FightingObject? Find(BattleObject obj) =>
        obj.DataType switch
        {
            DefineType.BuildByte => obj.Data as Build ?? _centerCore?.FindBuild(obj.Id),
            DefineType.UnitByte => obj.Data as Unit ?? _centerCore?.FindUnit(obj.Id),
            _ => null,
        };
}
