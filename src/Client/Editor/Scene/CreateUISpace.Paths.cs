namespace Game.Spaces;

using System.Numerics;
using Hexmarch;
using Kiv;
using Message = CreateSystemMessage;

// Drawing the path of the selected element: the pointer is dragged from the element over the buildings on its way.
public partial class CreateUISpace
{
    private List<Vector2Int> _selectPathList = [];

    /// <summary>More waypoints may follow; a round is closed by coming back to its element.</summary>
    private bool _selectPath;

    private bool IsRound => _elementInfo?["detail"]["selectPositionsType"].Text == "self";

    private void BeginPick(Handle pick)
    {
        EndPick();
        _tmpHandle = _handle;
        _handle = pick;
    }

    private void EndPick()
    {
        if (_handle is Handle.SelectPosition or Handle.SelectPositions)
            _handle = _tmpHandle;
    }

    private void BeginPath()
    {
        _selectPathList = [_dragStart];
        _selectPath = true;
        DragSelectPositions.Clear();
    }

    private void DragPath(Vector2Int cell, Vector3 ground)
    {
        if (!_selectPath)
            return;
        // The way from the first building to the second may lead back over the element.
        var closesRound = IsRound && cell == _selectPathList[0] && _selectPathList.Count > 2;
        var isWaypoint = closesRound || Draft.ItemAt(cell) is { node: true };
        if (!isWaypoint || cell == _selectPathList[^1])
        {
            DragSelectPositions.SelectNone(ground with { Y = 0 }, _selectPathList);
            return;
        }
        _selectPathList.Add(cell);
        _selectPath = !closesRound;
        DragSelectPositions.SelectPositions(_selectPathList);
        if (closesRound || !IsRound)
            DragSelectPositions.Ok();
    }

    private void EndPath()
    {
        DragSelectPositions.Clear();
        if (IsRound && _selectPathList.Count <= 2)
        {
            EditTip("路径过短", warn: true);
            return;
        }
        // A round that was not closed ends where it began all the same.
        List<Vector2Int> picked = IsRound && _selectPath ? [.. _selectPathList, _selectPathList[0]] : _selectPathList;
        var element = _elementInfo;
        EditTip("路径生成中");
        Later(() =>
        {
            // The player may have left the pick meanwhile.
            if (_handle == Handle.SelectPositions && _elementInfo == element)
                MakePath(picked);
        });
    }

    /// <summary>The page writes the path into the record. Without one the old path stays, and so does the pick.</summary>
    private void MakePath(List<Vector2Int> picked)
    {
        Draft.RefreshRoads();
        if (MapPaths.GetPath(Draft.Roads, picked, IsRound) is not { } path)
        {
            EditTip("路径生成失败", warn: true);
            return;
        }
        EditTip("路径生成成功");
        Page.Send(Message.SelectPositions, MapPaths.ToText(path));
    }
}
