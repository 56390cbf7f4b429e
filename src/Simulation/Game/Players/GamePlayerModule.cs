namespace Game;

using Core;
using Game.Basics;
using Game.Defines;

/// <summary>The local player's side for the screens: its news and the answers to their questions. Not built yet.</summary>
[DependsOn(typeof(GameDefineModule))]
[DependsOn(typeof(RoadModule))]
[DependsOn(typeof(GameLogicModule))]
public class GamePlayerModule : ModuleBase
{
    public override string Key => "GamePlayer";
    public override int Priority => 20;

    public GamePlayer? gamePlayer { get; private set; }
    public BaseMap? map { get; private set; }

    public void SetMap(BaseMap m) => map = m;
    public void SetPlayer(GamePlayer p) => gamePlayer = p;
}
