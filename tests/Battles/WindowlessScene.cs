namespace Hexmarch.Tests;

using global::Game;
using global::Game.Defines;
using global::Game.Managers;
using global::Game.Spaces;

/// <summary>Builds the battle that the menus have chosen as its scene does, and replays its record.</summary>
internal static class WindowlessScene
{
    public const float FrameTime = 0.2f;

    /// <summary>Wide enough for every map.</summary>
    private const int MapSize = 200;

    /// <summary>The profile tells the scene what the menus have chosen, and there is one for the process.</summary>
    public static Lock Menus { get; } = new();

    /// <param name="record">of the replay; null in a live battle</param>
    public static void Build(GameCore core, BaseMap map, SavedMap file, Json? record)
    {
        map.x = map.y = MapSize;
        core.GameModule.RoadModule.SetRoad(PackedBytes.Read<object?[]>(file["r"]));
        core.GameModule.RoadModule.SetLand(PackedBytes.Read<object?[]>(file["a"]));
        var world = new MatchWorld(map, record);
        world.Describe(file);
        world.Build(core, file);
        core.Ready();
    }

    public static States Replay(Json record, SavedMap file, object?[] frames)
    {
        var core = new PlayRecordCore();
        lock (Menus)
        {
            MatchRecord.RestoreRecordData(record);
            core.Init();
            core.LoadRecord(frames);
            core.SetUserId(GameSingleManager.single.GetBattleUserId());
            core.StartRender(thread: false, null);
            Build(core, SelectedMap.Resolve(record["difficulty"].Int), file, record);
        }
        var states = new States(core.GameModule.GameLogicModule, core);
        core.GameModule.FrameModule.Set(states);
        core.MapStart();
        while (core.GameModule.FrameModule.CurrentFrame < frames.Length - 1)
            core.Update(FrameTime);
        core.Destroy();
        return states;
    }
}
