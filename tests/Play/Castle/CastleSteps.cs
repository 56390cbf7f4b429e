namespace Hexmarch.Tests;

using System.Numerics;
using Game.Spaces;
using Hexmarch.Engine;
using Kiv;

/// <summary>Pointer actions in the castle's scene. Cells are (column, row) from the keep.</summary>
public static class CastleSteps
{
    public static readonly (int X, int Y) Front = (0, -8),
        West = (-8, 4),
        East = (8, 4);

    public static CastleGameSpace Space => Scenes.Find<CastleGameSpace>()!;
    public static MapDraft Board => Space.Layout.Draft;
    public static string SavedFile => Game.Global.CastleEditWithId(CastleGameSpace.MyCastleId);

    public static GameDriver InCastle(string language = GameDriver.English)
    {
        var game = GameDriver.InScene("Castle", language);
        game.Run(1);
        return game;
    }

    public static Vector2 PixelOf((int X, int Y) cell) =>
        MathTools.ToUIVector2(Space.freeCamera.Camera.ToScreen(HexCube.FromOffset(new(cell.X, cell.Y)).ToPosition()));

    /// <summary>The key of what stands on the cell.</summary>
    public static string? KeyAt(int x, int y) => Board.ItemAt(new(x, y))?.key;

    /// <summary>The model that the wall on the cell shows.</summary>
    public static string? WallAt(int x, int y) =>
        (Board.ItemAt(new(x, y)) as BuildWall)?.CurrentVariantName.Replace("wall-", "");

    public static bool IsRoad(int x, int y) => Board.BlockAt(new(x, y))!.road;

    extension(GameDriver game)
    {
        /// <summary>Clicks a button that leads to another phase, and waits for the camera.</summary>
        public void Enter(string button)
        {
            game.Click(button);
            game.Run(0.6f);
        }

        public void Draw((int, int) from, (int, int) to, Action? beforeRelease = null) =>
            game.Drag(PixelOf(from), PixelOf(to), beforeRelease: beforeRelease);

        public void BeginRaid()
        {
            game.Enter("CASTLE_SEARCH");
            game.Enter("CASTLE_ATTACK");
        }

        /// <summary>Clicks the entrances in turn, about four times a second.</summary>
        public void SendTroops(int count, params (int, int)[] entrances)
        {
            for (var i = 0; i < count; i++)
            {
                game.Click(PixelOf(entrances[i % entrances.Length]));
                game.Play(0.2f);
            }
        }

        public void ExpectResult(string stars, int percent, float withinSeconds = 120)
        {
            game.PlayUntil(() => Space.Raid.Ended, "the end of the raid", withinSeconds);
            game.Expect(GameDriver.Local("摧毁 {0}%", percent));
            game.Expect(stars);
        }
    }
}
