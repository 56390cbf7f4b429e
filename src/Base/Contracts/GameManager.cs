namespace Kiv;

/// <summary>A manager that is updated once a frame for as long as the program runs.</summary>
public interface GameManager
{
    /// <summary>Called once, when the manager is registered.</summary>
    void OnInit();

    /// <summary>Called every frame, also while an earlier call still waits.</summary>
    Task OnUpdate();

    void OnDestroy();
}
