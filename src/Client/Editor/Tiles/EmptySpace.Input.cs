namespace Game.Spaces;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

// The mouse and the keys, read late in every frame. The left button places, the right one removes.
public partial class EmptySpace
{
    private const float CursorLift = 0.1f;

    /// <summary>The longest press that is a click, in seconds.</summary>
    public float clickTime = 0.2f;

    /// <summary>A press also acts on its mirror images, across the middle column and the middle row.</summary>
    private bool xAlign,
        yAlign;

    /// <summary>The last press.</summary>
    private float _time;
    private Vector3Int _pressedCell;

    /// <summary>What that press holds.</summary>
    private BuildItem? _tmpItem;
    private BuildTerrain? _tmpTerrain;

    /// <summary>Holding Control suspends editing, and a drag moves the camera.</summary>
    private bool IsEditing => _edit && !Controls.Held(Key.LeftControl);
    private Vector3Int PointerCell => CellAt(GetRealPoint(PointerPosition));

    public override bool ScreenCheckDrag(float x, float y) => IsEditing;

    protected override void EachLateFrame()
    {
        if (current is not null && IsEditing)
            Edit();
        base.EachLateFrame();
    }

    private void Edit()
    {
        var ground = GetRealPoint(PointerPosition);
        var cell = CellAt(ground);
        cursor.Position = FormatPosition(GetPoint(ground)) + new Vector3(0, CursorLift, 0);
        if (IsOverCanvas(PointerPosition))
        {
            if (!Controls.Held(MouseButton.Left))
                EndPress();
            return;
        }
        if (xAlign || yAlign)
            ReadMirroredPress(ground);
        else
            ReadButtons(cell);
        ReadKeys(cell);
        text.Content = $"x: {xAlign}, y: {yAlign} ({cell.X}, {cell.Z})";
    }

    private void ReadButtons(Vector3Int cell)
    {
        if (Controls.Pressed(MouseButton.Left) || Controls.Pressed(MouseButton.Right))
            Down(cell, isLeft: Controls.Pressed(MouseButton.Left));
        if (Controls.Released(MouseButton.Left) || Controls.Released(MouseButton.Right))
            Up(cell);
        if (Controls.Held(MouseButton.Left))
            Left(cell);
        if (Controls.Held(MouseButton.Right) && _mode != Mode.SelectItem)
            Remove(cell);
    }

    private void ReadMirroredPress(Vector3 ground)
    {
        if (_mode is not (Mode.BuildBlock or Mode.SelectItem))
            return;
        float[] across = xAlign ? [ground.X, -ground.X] : [ground.X];
        float[] along = yAlign ? [ground.Z, -ground.Z] : [ground.Z];
        foreach (var cell in across.SelectMany(x => along.Select(z => CellAt(new(x, 0, z)))).Distinct())
        {
            if (Controls.Pressed(MouseButton.Left))
                Add(cell);
            else if (Controls.Pressed(MouseButton.Right))
                Remove(cell);
        }
    }

    private void ReadKeys(Vector3Int cell)
    {
        xAlign ^= Controls.Released(Key.X);
        yAlign ^= Controls.Released(Key.Y);
        if (Controls.Released(Key.Q))
            Choose(item, itemIndex + 1);
        if (Controls.Released(Key.E))
            Choose(item, itemIndex - 1);
        if (Controls.Released(Key.R))
            Refresh(cell);
        if (Controls.Released(Key.T))
            MakeCover(cell);
        if (Controls.Released(Key.G))
            AddCover();
        if (Controls.Released(Key.Space))
            ClearTerrain();
        if (map.Find(palette => Controls.Released(palette.code) && palette.key != itemKey) is { } chosen)
            Choose(chosen, 0);
    }

    private void Down(Vector3Int cell, bool isLeft)
    {
        _time = Stage.Clock.Time;
        _pressedCell = cell;
        if (_mode == Mode.SelectSub && isLeft)
        {
            _tmpTerrain = Terrain.AddSub(cell);
            _mode = Mode.MoveSub;
        }
        else if (_mode == Mode.SelectItem && isLeft)
        {
            Add(cell);
            _tmpItem = Terrain.GetItem(cell);
            _mode = Mode.MoveItem;
        }
        else if (_mode == Mode.SelectItem)
        {
            Remove(cell);
        }
    }

    private void Up(Vector3Int cell)
    {
        var isClick = Stage.Clock.Time - _time < clickTime && cell == _pressedCell;
        if (_mode == Mode.BuildCover && isClick)
            Terrain.GetBlock(cell)?.cover?.Refresh();
        EndPress();
    }

    private void EndPress()
    {
        // A stamp takes its cells now, or goes if it does not fit.
        if (_tmpTerrain is not null)
            ConfirmStamp(_tmpTerrain);
        _tmpTerrain = null;
        _tmpItem = null;
        _mode = _mode switch
        {
            Mode.MoveItem => Mode.SelectItem,
            Mode.MoveSub => Mode.SelectSub,
            _ => _mode,
        };
    }

    private void ConfirmStamp(BuildTerrain stamp)
    {
        Terrain.ConfirmSub(stamp);
        _lastStamp = Terrain.subList.Contains(stamp) ? stamp : null;
        Page.Send(_lastStamp is null ? EmptySystemMessage.Building : EmptySystemMessage.NeedConfirm);
    }

    private void Left(Vector3Int cell)
    {
        if (_mode is Mode.BuildBlock or Mode.BuildCover)
            Add(cell);
        else if (_mode is Mode.RemoveBlock or Mode.RemoveCover)
            Remove(cell);
        else if (Controls.Released(Key.LeftControl))
            Refresh(cell);
    }

    private void Add(Vector3Int cell)
    {
        if (_mode == Mode.BuildBlock)
            Terrain.AddBlock(cell);
        else if (_mode == Mode.BuildCover)
            Terrain.AddCover(cell);
        else if (_mode == Mode.SelectItem)
            Terrain.AddItem(cell);
    }

    /// <summary>With a road in hand, the ground below a road stays.</summary>
    private void Remove(Vector3Int cell)
    {
        if (_mode == Mode.BuildBlock && Template.Get<BuildBlock>() is { road: true })
            Terrain.ClearBlock(cell);
        else if (_mode is Mode.BuildBlock or Mode.RemoveBlock)
            Terrain.RemoveBlock(cell);
        else if (_mode is Mode.BuildCover or Mode.RemoveCover)
            Terrain.RemoveCover(cell);
        else if (_mode == Mode.SelectItem)
            Terrain.RemoveItem(cell);
    }

    /// <summary>Gives a block its shape anew; turns an item or a stamp.</summary>
    private void Refresh(Vector3Int cell)
    {
        if (_mode == Mode.BuildBlock)
            Terrain.RefreshBlock(cell);
        else if (_mode is Mode.SelectItem or Mode.MoveItem)
            (_tmpItem ?? Terrain.GetItem(cell))?.Refresh();
        else if (_mode is Mode.SelectSub or Mode.MoveSub)
            TurnStamp(_tmpTerrain ?? Terrain.GetSub(cell));
    }

    private void TurnStamp(BuildTerrain? stamp)
    {
        stamp?.Refresh();
        // A placed stamp covers other cells after turning, so it is confirmed again.
        if (stamp is not null && stamp != _tmpTerrain)
            ConfirmStamp(stamp);
    }

    private void ClearTerrain()
    {
        EndPress();
        Confirm();
        Terrain.Clear();
    }

    private Vector3Int CellAt(Vector3 ground) => MathTools.ToVector3(GetPoint(ground));
}
