/*
 * Walks through the editor's panels in one long session per language and takes a screenshot at
 * each stop. The steps build on one another: the missing road gives the problem to picture, the
 * road then drawn removes it, and the capital at (6, 3) later serves as the target of an event. A
 * step that is moved or dropped therefore changes the pictures after it.
 */
namespace Hexmarch.Tests;

using static Editing;

/// <summary>Every panel of the editor, opened with the pointer. The screenshots check their layouts.</summary>
public sealed class EditorLooksTests
{
    [Theory]
    [InlineData(GameDriver.English)]
    [InlineData(GameDriver.Chinese)]
    public void EveryPanelCanBeRead(string language)
    {
        using var game = Open(language);
        game.Click(NameOf("grass"));
        game.MoveTo(Pixel(0, 0));
        Look("empty");
        game.PaintIsland();
        game.PlaceCapitals();
        Look("building");
        game.Click("EDITOR_SIDE_SETTINGS");
        Look("computer");
        game.Click("EDITOR_CHOOSE");
        Look("commanders");
        game.Click("BTN_DONE");
        game.Click("BTN_DONE");
        game.Click("检查");
        game.Expect("该建筑未链接其他建筑，请检查");
        game.Run(3);
        Look("problem");
        game.Take("ROADS", "road");
        // Look runs before the button is released, so the picture holds the road while it is still
        // being drawn.
        game.Stroke((-6, -3), (6, 3), () => Look("road"));
        game.Click("EDITOR_LAYER_ELEMENTS");
        game.Place("call", 0, 0);
        Look("hazards");
        game.Take("DECORATIONS", "tree");
        game.Click("一键美化");
        game.Run(3);
        game.MoveTo(Pixel(2, 1));
        Look("scenery");
        game.Click("EDITOR_SETTINGS");
        Look("settings");
        game.Click("EDITOR_CLASS_BATTLE");
        game.Click("change goal");
        game.Click("EDITOR_TYPE_FIGHT");
        Look("goal");
        game.Click("BTN_DONE");
        Look("rules");
        game.Click("天赋");
        Look("cards");
        game.Click("BTN_DONE");
        game.Click("BTN_DONE");
        game.Click("EDITOR_EVENTS");
        game.Click("EVENT_ADD");
        game.Click("EVENT_TYPE_ATTR_CHANGE");
        game.Click("EVENT_PICK");
        // The pointer rests on the capital first, to picture the picking itself; the click that
        // follows ends it and brings the event's form back.
        game.MoveTo(Pixel(6, 3));
        Look("pick");
        game.ClickCell(6, 3);
        Look("event");
        game.Click("BTN_CONFIRM");
        Look("events");

        void Look(string name) => game.Screenshot($"editor-{name}");
    }
}
