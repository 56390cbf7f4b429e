namespace Kiv;

/// <summary>Starts the services of the map editor, the map maker and the castle. These scenes are never in a room.</summary>
public sealed class CreatePlugin : GamePlugin
{
    public BaseGameSpace? GameSpace { get; private set; }

    public void OnInit(BaseGameSpace space) => GameSpace = space;

    public GameService[] GetRequireService() => [CreateService.single, OverlayService.single, RoadService.single];
}
