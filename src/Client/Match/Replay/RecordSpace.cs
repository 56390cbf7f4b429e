namespace Game.Spaces;

using Game.Managers;
using Kiv;

/// <summary>The interface side of the replay scene: the camera moves and zooms, and nothing on the map can be touched.</summary>
public class RecordSpace : MapUISpace
{
    public PlayRecordSpace gameSpace = null!;

    protected override CoreGameSpace World => gameSpace;

    public override void Init()
    {
        View.Hud = HudLayout.Replay;
        gameSpace.Init();
    }

    public override void InitAfter()
    {
        OnPage();
        Page.On(RecordSystemEvent.Restart, gameSpace.PlayRestart);
        Page.On(RecordSystemEvent.PlayTime, (int time) => gameSpace.PlayWithTime(time));
        Page.On(RecordSystemEvent.ChangePlayer, (string userId) => gameSpace.ChangeUser(userId));
        if (GameSingleManager.single.login)
            gameSpace.StartRender();
    }

    public override bool ScreenCheckDrag(float x, float y) => false;

    protected override void ChangeLevel(int l)
    {
        if (l > 2)
            return;
        View.ShowTable(l > 0);
        gameSpace.RefreshFog();
    }
}
