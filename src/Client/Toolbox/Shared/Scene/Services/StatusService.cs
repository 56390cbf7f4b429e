namespace Kiv;

/// <summary>A phase of a scene; its numbers are the scene's own.</summary>
public enum GameStatus;

/// <summary>The start-up progress of a game scene. Callers read and write the flags directly.</summary>
public sealed class StatusService : GameService
{
    public bool dataEnd;
    public int dataProcess;
    public bool finishInitGame;
    public bool init;
    public bool isMaster;
    public bool mapEnd;
    public int mapProcess;
    public bool readyAll;
    public bool readyEnd;
    public bool startInitGame;
    public GameStatus status;
    public bool sync;
    public bool uiFinish;

    public static StatusService single { get; private set; } = new();

    public void OnInit() => single = new();

    public void OnUpdate() { }

    public void OnDestroy() => single = new();
}
