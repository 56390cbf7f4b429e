namespace Game;

using Core.Defines;
using Game.Basics;
using Hexmarch;

/// <summary>
/// One step of the match. The order of the passes is a game rule, since acting first can decide a fight.
/// </summary>
public partial class GameLogicModule
{
    private const int FallbackInterval = 60000;
    private const int MaxAcceleration = 6;

    /// <summary>In percent. Matches are to be won before their time is up.</summary>
    private const int SiegeBonusOfStage = 10;

    private readonly List<CoreData> _attackList = [];
    private int _accelCount;

    public override void Play()
    {
        StepAi();
        _centerModule.ProcessDelayedDirects();

        Pass(bList, StepBuild, "CheckBuildError");
        Pass(uList, StepUnit, "CheckUnitError");
        Pass(pList, CheckHeroes, "CheckUnitError");
        StepBuffs();
        Pass(aList, StepArea, "CheckAreaError");
        for (var i = 0; i < iList.Count; i++)
            _centerModule.RefreshItem(iList[i]);

        CheckProductionAccel();
        _eventModule.Tick();
        ClearDestroy();
    }

    /// <summary>
    /// Some agents run on the master only. An exception there must not abort the step, or the master would desync.
    /// </summary>
    private void StepAi()
    {
        try
        {
            _aiModule?.Handle();
        }
        catch (Exception e)
        {
            PlatformLog.Error(e, "CheckAiError");
        }
    }

    private void StepBuild(GameBuild build)
    {
        _attackList.Clear();
        CheckBuild(build, _attackList);
    }

    private void StepUnit(GameUnit unit)
    {
        _attackList.Clear();
        CheckUnitMove(unit);
        CheckUnit(unit, _attackList);
    }

    private void StepArea(GameArea area)
    {
        CheckAreaMove(area);
        CheckArea(area);
    }

    private void StepBuffs()
    {
        for (var i = 0; i < bList.Count; i++)
        {
            var build = bList[i];
            _centerModule.ExecuteBuff(build);
            if (build.ParentKey == BuildFamily.Custom && !HasBuffWithDefine(build, ChangeBuildBuffDefine))
                RevertCustomBuild(build);
        }
        for (var i = 0; i < uList.Count; i++)
        {
            var unit = uList[i];
            if (!unit.live)
                continue;
            _centerModule.ExecuteBuff(unit);
            // A buff's tick may already have destroyed it.
            if (unit.live && unit.BattleProp.Health < 1)
                unit.OnDeath(null, this);
        }
    }

    /// <summary>
    /// The count is read at every index, so objects created during a pass are stepped too. An exception skips only that
    /// object's step.
    /// </summary>
    private static void Pass<T>(List<T> objects, Action<T> step, string error)
    {
        for (var i = 0; i < objects.Count; i++)
        {
            try
            {
                step(objects[i]);
            }
            catch (Exception e)
            {
                PlatformLog.Error(e, error);
            }
        }
    }

    public int GetProductionAccelBonus() => Math.Min(_accelCount, MaxAcceleration);

    /// <summary>Production rises in stages; several may fall due at once.</summary>
    private void CheckProductionAccel()
    {
        if (map?.MapConfig is not { } config)
            return;
        var interval = config.ProductionAccelEnabled ? config.ProductionAccelInterval : FallbackInterval;
        var due = interval == 0 ? 0 : GameTime / interval;
        while (_accelCount < due)
        {
            _accelCount++;
            ApplyStageBonus(_accelCount, config.ProductionAccelEnabled, config.ItemCardMode);
        }
    }

    private void ApplyStageBonus(int stage, bool accelerates, bool itemCardMode)
    {
        if (accelerates && stage <= 9)
            notice?.Invoke(new MatchNotice.Production(stage));
        if (accelerates && stage == 7)
            ExpBonus *= 2;
        if (accelerates && stage is (8 or 9))
            SiegeBonus += SiegeBonusOfStage;
        if (stage != 5 || !itemCardMode)
            return;
        GoldBonus *= 2;
        notice?.Invoke(new MatchNotice.DoubleGold());
    }
}
