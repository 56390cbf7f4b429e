namespace project.game.page;

using Hexmarch;
using Kiv;
using Message = Game.Spaces.CreateSystemMessage;
using Request = Game.Spaces.CreateSystemEvent;

// Layers, tools and palettes. Ground, heights and roads are chosen and then painted; the other pieces are dragged out.
public sealed partial class CreatePage
{
    protected override bool IsPieceDraggable => PaintingTool != "link";

    // The brush goes on with the decoration.
    protected override bool KeepsDroppedPiece => Layer == Decorations;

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

    private void OnTools()
    {
        Page.OnClick(Keys.SwitchType, (string layer) => SwitchType(layer));
        Page.Receive(Message.SelectType, (string layer) => RefreshType(layer));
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

    protected override void ChoosePiece(int row)
    {
        Set(IndexKey(Layer), row);
        RefreshTools();
        SendChosenPiece();
        if (PaintingTool is { } tool)
            RefreshHandle(tool);
    }

    protected override bool PressPiece(int row)
    {
        if (
            Layer is not (Builds or Elements or Decorations)
            || state[ListKey(Layer)][row] is not { Exists: true } piece
        )
        {
            return false;
        }

        RefreshHandle("select");
        if (Layer == Decorations)
        {
            Set(IndexKey(Layer), row);
            RefreshTools();
        }
        Page.Trigger(Request.DragElement, piece["id"].Int);
        return true;
    }

    protected override void ClickPiece()
    {
        if (PaintingTool is { } tool)
            RefreshHandle(tool);
        else
            base.ClickPiece();
    }
}
