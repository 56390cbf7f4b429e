namespace Hexmarch.Tests;

using System.Numerics;
using Game.Managers;
using Game.Spaces;
using Hexmarch.Engine;
using Kiv;

/// <summary>Pointer actions in the editor's scene. Cells are (column, row) from the middle of the board.</summary>
public static class Editing
{
    /// <summary>The editor with a new map, or with a copy of one of the game's own such as "match/101".</summary>
    public static GameDriver Open(string language = GameDriver.English, string? copyOf = null) =>
        GameDriver.InScene("Create", language, () => SelectNewMap(copyOf));

    public static void SelectNewMap(string? copyOf)
    {
        var map = GameSingleManager.single.CreateLocalMap();
        if (copyOf is not null)
            Manager.Copy(Path.Combine(Machine.ContentFolder, copyOf), FileOf(map));
        GameSingleManager.single.SelectLocalMap(map["id"].Int);
    }

    public static CreateUISpace Editor => Scenes.Find<CreateUISpace>()!;
    public static MapDraft Draft => Editor.Draft;

    /// <summary>The record as it is stored, and its file.</summary>
    public static Json StoredMap => GameSingleManager.single.GetSelectLocalMap()!;
    public static string StoredFile => FileOf(StoredMap);

    public static string FileOf(Json map) => Game.Global.LocalMapWithId(map["id"].Text);

    public static Vector2 Pixel(int x, int y) => Pixel(Editor, x, y);

    public static Vector2 Pixel(BoardUISpace board, int x, int y)
    {
        var seen = board.freeCamera.Camera.ToScreen(board.FormatPosition(new(x, y)));
        return new(seen.X, seen.Y);
    }

    public static Json DetailAt(int x, int y) => Draft.Elements.GetElementInfo(new(x, y))!["detail"];

    /// <summary>What the palette calls the element with this key.</summary>
    public static string NameOf(string key) =>
        Define.GetRefererData("element").First(row => row["key"].Text == key && row["show"].Flag)["name"].Text;

    extension(GameDriver game)
    {
        public void Stroke((int X, int Y) from, (int X, int Y) to, Action? beforeRelease = null) =>
            game.Drag(Pixel(from.X, from.Y), Pixel(to.X, to.Y), beforeRelease: beforeRelease);

        public void ClickCell(int x, int y)
        {
            game.Click(Pixel(x, y));
            game.Settle();
        }

        /// <summary>Opens a palette and clicks a piece.</summary>
        public void Take(string layer, string key)
        {
            game.Click($"EDITOR_LAYER_{layer}");
            game.Click(NameOf(key));
        }

        /// <summary>Drags a piece out of the open palette.</summary>
        public void Place(string key, int x, int y, Action? beforeRelease = null) =>
            game.Drag(game.PlaceOf(NameOf(key), 0), Pixel(x, y), beforeRelease: beforeRelease);

        /// <summary>Grass from column -7 to 7 and from row -5 to 5, with a shore around it.</summary>
        public void PaintIsland()
        {
            game.Take("LAND", "grass");
            for (var row = -5; row <= 5; row += 2)
                game.Stroke((-7, row), (7, row));
        }

        /// <summary>The player's capital in the west and the computer's in the east, without a road.</summary>
        public void PlaceCapitals()
        {
            game.Click("EDITOR_LAYER_BUILDINGS");
            game.Place("camp", -6, -3);
            game.Click("EDITOR_PLAYER");
            game.Place("camp", 6, 3);
            game.Click("EVENT_BINDLING_AI1");
        }

        public void DrawRoad((int, int) from, (int, int) to)
        {
            game.Take("ROADS", "road");
            game.Stroke(from, to);
        }
    }
}
