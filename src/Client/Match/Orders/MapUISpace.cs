namespace Game.Spaces;

using System.Numerics;
using Kiv;
using project.game.component;

/// <summary>
/// What the interface sides of a battle and of a replay share: the camera's gestures, the page's camera requests and
/// the view that follows the zoom.
/// </summary>
public abstract class MapUISpace : GameUISpace, GameUiSpace
{
    /// <summary>The zoom to which the page's request for the table view leads.</summary>
    public float tableZoom = 4.5f;

    /// <summary>Where the player looked before the overview.</summary>
    private Vector3? _before;

    /// <summary>The window's size for which the overview was made.</summary>
    private Vector2 _overviewSize;

    /// <summary>The terrain's level of detail that was applied last.</summary>
    private int level = -1;

    protected abstract CoreGameSpace World { get; }
    protected BattleView View => World.View;
    protected FreeCamera freeCamera => View.FreeCamera;

    public override void OnConnect()
    {
        View.MiniMap.scale = MapView.ChosenScale;
        Page.Send(CoreSystemMessage.GameConnect);
    }

    public override void OnReconnect() => Page.Send(CoreSystemMessage.GameReconnect);

    public override void OnUpdate()
    {
        if (_before is not null && SystemInput.screenSize != _overviewSize)
            ShowOverview();
        if (SystemInput.level == level)
            return;
        level = SystemInput.level;
        // The wheel leads out of the overview too.
        if (level == 0)
            _before = null;
        ChangeLevel(level);
    }

    public override void ScreenMove(float x, float y)
    {
        if (ScreenHandle.HoldsMap)
            freeCamera.Drag(PointerPosition, new(x, y));
        else
            freeCamera.Step(x, y);
        Page.Send(CoreSystemMessage.ChangeMove);
    }

    public override void ScreenSize(float size)
    {
        freeCamera.ChangeSize(size);
        Page.Send(CoreSystemMessage.ChangeSize, size);
    }

    public override void ScreenRound(float angle) => freeCamera.ChangeRound(angle);

    /// <summary>Level 0 is the near view, 1 and 2 are the table view.</summary>
    protected abstract void ChangeLevel(int l);

    protected virtual void OnPage()
    {
        Page.Receive(SystemMessage.LoginFinish, World.StartRender);
        Page.On(CoreSystemEvent.ChangeShowType, (string type) => World.ChangeShowType(type));
        Page.On(CoreSystemEvent.ShowWholeMap, World.ShowWholeMap);
        Page.On(CoreSystemEvent.ChangeMiniMapScale, (float scale) => View.MiniMap.scale = scale);
        Page.On(CoreSystemEvent.ChangeMode, (string mode) => ChangeView(isOverview: mode == "table"));
        OnCell(CoreSystemEvent.ToCenter, "ToCenter", point => freeCamera.ToPosition(point, onlyMove: true));
        OnCell(CoreSystemEvent.SetCenter, "SetCenter", point => freeCamera.SetPosition(View.OpeningPoint(point)));
        OnCell(CoreSystemEvent.RefreshCenter, "RefreshCenter", freeCamera.RefreshPosition);
    }

    /// <summary>The overview shows all of the land; after it the camera returns to where it was.</summary>
    private void ChangeView(bool isOverview)
    {
        if (isOverview)
        {
            _before ??= freeCamera.GetPoint();
            ShowOverview();
            return;
        }
        freeCamera.ToPosition(_before ?? freeCamera.GetPoint(), freeCamera.normal);
        _before = null;
    }

    private void ShowOverview()
    {
        _overviewSize = SystemInput.screenSize;
        View.ShowOverview(tableZoom);
    }

    private void OnCell(SystemValue request, string name, Action<Vector3> moveTo) =>
        Page.On(
            request,
            (string cell) =>
            {
                LogTools.Info("{0}: {1}", [name, cell]);
                if (cell.Length > 0)
                    moveTo(Cells.Centre(MathTools.ToVector2(cell)));
            }
        );
}
