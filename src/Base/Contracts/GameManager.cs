namespace Kiv;

/// <summary>A manager that is updated once a frame for as long as the program runs.</summary>
public interface GameManager
{
    /// <summary>Called once, when the manager is registered.</summary>
    void OnInit();

    /// <summary>Called every frame, even while an earlier call is still awaiting.</summary>
    Task OnUpdate();

    void OnDestroy();
}
