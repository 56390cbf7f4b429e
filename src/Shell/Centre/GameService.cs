namespace Kiv;

/// <summary>
/// A service with the lifetime of a game scene. The scene starts it, updates it every frame and destroys it.
/// </summary>
public interface GameService
{
    void OnInit();
    void OnUpdate();
    void OnDestroy();
}
