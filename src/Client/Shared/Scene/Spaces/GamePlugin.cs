namespace Kiv;

/// <summary>Names the services that a kind of scene needs.</summary>
public interface GamePlugin
{
    /// <summary>Runs before the plug-in's services start.</summary>
    void OnInit(BaseGameSpace space);
    void OnDestroy() { }

    /// <summary>In the order in which they start and then update in every frame.</summary>
    GameService[] GetRequireService();
    void OnUpdate() { }
}
