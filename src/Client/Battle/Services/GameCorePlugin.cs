/*
 * Remembers the game space it is given and answers with the shared service instances that a battle
 * scene runs on.
 */
namespace Kiv;

/// <summary>Starts the services of a match, live or replayed.</summary>
public sealed class GameCorePlugin : GamePlugin
{
    public BaseGameSpace? baseGameSpace { get; private set; }

    public void OnInit(BaseGameSpace space) => baseGameSpace = space;

    /// <summary>
    /// MiniMapService replaces its single when destroyed, so building the list anew at each call
    /// picks up the current instance.
    /// </summary>
    public GameService[] GetRequireService() =>
        [
            PlayerService.single,
            EventService.single,
            EngineService.single,
            ObjectService.single,
            OverlayService.single,
            MiniMapService.single,
            BigGameService.single,
            LogicTransferService.single,
            AreaService.single,
            RoadService.single,
        ];
}
