namespace project.game.page;

using Hexmarch;
using Kiv;
using Message = Game.Spaces.CreateSystemMessage;
using Request = Game.Spaces.CreateSystemEvent;

// Layers, tools and palettes. Ground, heights and roads are chosen and then painted; the other pieces are dragged out.
public sealed partial class CreatePage
{
    private const string Landforms = "Landforms",
        Terrains = "Terrains",
        Roads = "Roads",
        Builds = "Builds",
        Elements = "Elements",
        Decorations = "Decorations";

    private static readonly string[] Layers = [Landforms, Terrains, Roads, Builds, Elements, Decorations];

    /// <summary>A drag on the map is under way.</summary>
    private bool drag;

    /// <summary>The button went down on a piece of the palette and is still held.</summary>
    private bool _isPiecePressed;

    private string Layer => state[Keys.Type].Text;
    private Json ChosenPiece => state[ListKey(Layer)][state[IndexKey(Layer)].Int];

    /// <summary>The tool that puts the chosen piece on the map; null where pieces are only dragged out.</summary>
    private string? PaintingTool =>
        Layer switch
        {
            Landforms or Terrains => "brush",
            Roads => "link",
            Decorations => ChosenPiece["key"].Text == MapWalls.WallKey ? "link" : "brush",
            _ => null,
        };

    private static string ListKey(string layer) => $"{layer.ToLowerInvariant()}List";

    private static string IndexKey(string layer) => $"{layer.ToLowerInvariant()}Index";

    private void OnTools()
    {
        Page.OnClick(Keys.SwitchType, (string layer) => SwitchType(layer));
        Page.OnClick(Keys.SelectHandle, (string tool) => RefreshHandle(tool));
        Page.OnEvent(Keys.SelectElement, UIEvent.Select, (int row) => ChoosePiece(row));
        Page.OnEvent(Keys.SelectElement, UIEvent.Down, (int row) => PressPiece(row));
        Page.OnEvent(Keys.SelectElement, UIEvent.Exit, (int _) => LeavePiece());
        Page.OnEvent(Keys.SelectElement, UIEvent.Drag, (int _) => DragPiece());
        Page.OnEvent(Keys.SelectElement, UIEvent.Up, (int _) => ReleasePiece());
        Page.Receive(Message.SelectType, (string layer) => RefreshType(layer));
        Page.Receive(Message.DragEnter, () => drag = true);
        Page.Receive(Message.DragExit, () => drag = false);
    }

    private void RefreshHandle(string tool)
    {
        if (tool == state[Keys.Handle].Text)
            return;
        Set(Keys.Handle, tool);
        Page.Trigger(Request.HandleEvent, tool);
    }

    private void RefreshType(string layer)
    {
        if (layer == Layer)
            return;
        Set(Keys.Type, layer);
        Page.Trigger(Request.TypeEvent, layer);
        if (state[Keys.Handle].Text is not ("move" or "select" or "clear"))
            RefreshHandle("move");
        RefreshTools();
        SendChosenPiece();
    }

    /// <summary>Switching the palette also selects its tool, unless the eraser is active.</summary>
    private void SwitchType(string layer)
    {
        RefreshType(layer);
        if (state[Keys.Handle].Text != "clear")
            RefreshHandle(PaintingTool ?? "select");
    }

    private void RefreshTools() =>
        state
            .With(Keys.HandleMoveShow, true)
            .With(Keys.HandleSelectShow, true)
            .With(Keys.HandleBrushShow, PaintingTool == "brush")
            .With(Keys.HandleLinkShow, PaintingTool == "link")
            .With(Keys.HandleClearShow, true);

    private void SendChosenPiece()
    {
        if (PaintingTool is not null && ChosenPiece.Exists)
            Page.Trigger(Request.SelectElement, ChosenPiece["id"].Int);
        else
            Page.Trigger(Request.ClearEvent);
    }

    /// <summary>Choosing a piece also selects the tool that paints it.</summary>
    private void ChoosePiece(int row)
    {
        Set(IndexKey(Layer), row);
        RefreshTools();
        SendChosenPiece();
        if (PaintingTool is { } tool)
            RefreshHandle(tool);
    }

    private void PressPiece(int row)
    {
        if (
            Layer is not (Builds or Elements or Decorations)
            || state[ListKey(Layer)][row] is not { Exists: true } piece
        )
        {
            return;
        }

        RefreshHandle("select");
        if (Layer == Decorations)
        {
            Set(IndexKey(Layer), row);
            RefreshTools();
        }
        _isPiecePressed = true;
        Page.Trigger(Request.DragElement, piece["id"].Int);
    }

    /// <summary>Starts a palette drag. The exit event also fires after a mere hover, which is ignored.</summary>
    private void LeavePiece()
    {
        if (!_isPiecePressed || drag || !state[Keys.AllowScroll].Flag || PaintingTool == "link")
            return;
        Page.Trigger(Request.SelectElementDown);
        Set(Keys.AllowScroll, false);
    }

    private void DragPiece()
    {
        if (!state[Keys.AllowScroll].Flag)
            Page.Trigger(Request.SelectElementDrag);
    }

    private void ReleasePiece()
    {
        if (!_isPiecePressed)
            return;
        _isPiecePressed = false;
        if (state[Keys.AllowScroll].Flag)
        {
            ClickPiece();
            return;
        }
        Page.Trigger(Request.SelectElementUp);
        // A decoration stays chosen for the brush.
        if (Layer != Decorations)
            Page.Trigger(Request.ClearEvent);
        Set(Keys.AllowScroll, true);
    }

    private void ClickPiece()
    {
        if (PaintingTool is { } tool)
            RefreshHandle(tool);
        else
            project.core.view.Toast.Info("EDITOR_GUIDE_DRAG");
    }
}
