namespace Kiv;

/// <summary>
/// Something that lives as long as a game scene does. The scene starts it, steps it in every frame, and ends it.
/// </summary>
public interface GameService
{
    void OnInit();
    void OnUpdate();
    void OnDestroy();
}
