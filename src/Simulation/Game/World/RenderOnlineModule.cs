namespace Game;

using Core;
using Game.Defines;

/// <summary>Builds the sides and the first world of a map that comes as a configuration. Not built yet.</summary>
[DependsOn(typeof(GameLogicModule))]
[DependsOn(typeof(GameDefineModule))]
[DependsOn(typeof(RoadModule))]
public class RenderOnlineModule : ModuleBase
{
    private string _userId = "";

    public override string Key => "RenderOnline";
    public override int Priority => 110;

    public void SetUserId(string userId) => _userId = userId;
    public void MapInitConfigPlayer(BaseMap map, PlayerRenderConfig renderConfig) => throw new NotImplementedException();
    public void MapInitConfig(BaseMap map) => throw new NotImplementedException();
}
