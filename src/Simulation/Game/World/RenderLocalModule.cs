namespace Game;

using Core;
using Game.Defines;
using Hexmarch;

/// <summary>Builds the sides and the first world of a map that is stored with its elements. Not built yet.</summary>
[DependsOn(typeof(GameLogicModule))]
[DependsOn(typeof(GameDefineModule))]
[DependsOn(typeof(RoadModule))]
public class RenderLocalModule : ModuleBase
{
    public override string Key => "RenderLocal";
    public override int Priority => 110;

    /// <summary>The seats of the map.</summary>
    public void MapInfoPlayer(BaseMap map, Json playerList, PlayerRenderConfig renderConfig) => throw new NotImplementedException();
    /// <summary>The computer sides that elements belong to.</summary>
    public void MapInfoPlayer(object?[] info) => throw new NotImplementedException();
    /// <summary>Buildings, items and areas.</summary>
    public void MapInfo(object?[] info) => throw new NotImplementedException();
}
