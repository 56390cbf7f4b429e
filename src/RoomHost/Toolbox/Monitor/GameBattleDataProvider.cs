namespace Game.Scripts;

using Core.Basics;
using Game.Basics;
using Hexmarch;

/// <summary>Describes a match for the battle monitor.</summary>
public sealed class GameBattleDataProvider(GameCore? core) : IBattleDataProvider
{
    public string GetData(string path)
    {
        if (core?.GameModule?.GameLogicModule is not { } logic)
            return "{}";
        var document = path is "status" or "state" ? Clock(core.GameModule) : Json.Object();
        if (path == "status")
        {
            document["playerCount"] = logic.PlayerList.Count;
            document["unitCount"] = logic.UnitList.Count;
            document["buildCount"] = logic.BuildList.Count;
            document["areaCount"] = logic.AreaList.Count;
        }
        AddList("players", logic.PlayerList.Select(Describe));
        AddList("units", logic.UnitList.Select(Describe));
        AddList("builds", logic.BuildList.Select(Describe));
        AddList("areas", logic.AreaList.Select(Describe));
        return document.ToString();

        void AddList(string name, IEnumerable<Json> records)
        {
            if (path == "state" || path == name)
                document[name] = Json.List(records);
        }
    }

    private static Json Clock(GameModule game) =>
        Json.Object()
            .With("gameTime", game.FrameModule.GameTime)
            .With("gameTimeSec", game.FrameModule.GameTime / 1000.0)
            .With("frame", game.FrameModule.CurrentFrame);

    private static Json Describe(GamePlayer player)
    {
        var record = Json.Object()
            .With("id", player.id)
            .With("userId", player.userId)
            .With("name", player.name)
            .With("identity", player.GetIdentity())
            .With("group", player.GetGroup())
            .With("level", player.level)
            .With("gold", player.gold)
            .With("score", player.score)
            .With("status", player.status.ToString())
            .With("ai", player.ai)
            .With("buildCount", player.buildList.Count)
            .With("unitCount", player.unitList.Count)
            .With("heroCount", player.heroUnit.Count);
        if (player.baseBuild is { } home)
            record["basePosition"] = Cell(home.GetPosition());
        return record;
    }

    private static Json Describe(GameUnit unit) =>
        Fighter(unit)
            .With("shieldHealth", unit.BattleProp.ShieldHealth)
            .With("status", unit.status.ToString())
            .With("characterId", unit.characterId)
            .With("live", unit.live);

    private static Json Describe(GameBuild build) =>
        Fighter(build, build.GetName())
            .With("status", build.status.ToString())
            .With("characterId", build.characterId)
            .With("range", build.Range)
            .With("unitCount", build.Units.Count)
            .With("mark", build.mark);

    private static Json Describe(GameArea area) =>
        Placed(area)
            .With("open", area.Open)
            .With("logicMode", area.LogicMode)
            .With("startTime", area.StartTime)
            .With("endTime", area.EndTime)
            .With("directId", area.DirectId)
            .With("buffId", area.BuffId);

    private static Json Fighter(FightingObject fighter, string? name = null) =>
        Placed(fighter, name)
            .With("group", fighter.GetGroup())
            .With("account", fighter.GetAccountId())
            .With("health", fighter.BattleProp.Health)
            .With("maxHealth", fighter.BattleProp.AllHealth);

    private static Json Placed(OwnedObject thing, string? name = null)
    {
        var record = Json.Object().With("id", thing.IdProp.Id).With("key", thing.MapProp.Key);
        if (name is not null)
            record["name"] = name;
        return record.With("position", Cell(thing.GetPosition())).With("identity", thing.GetIdentity());
    }

    private static Json Cell(Vector2Int cell) => Json.Object().With("x", cell.X).With("y", cell.Y);
}
