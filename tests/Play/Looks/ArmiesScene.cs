/*
 * Sets up 48 recorded figures, a troop and a hero for each player on each ground, and checks in
 * one picture that each shows its owner's colour. Build lays the ground, makes the figures through
 * March and records them with their player in _figures. The test then opens the scene, lets it run
 * briefly and measures the hues around each recorded figure. Lesser followers are not recorded, so
 * they are not judged on their own.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Game.Defines;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// The troops of eight players on meadow, sand and snow, as they march: the higher their level, the mightier the first
/// of them and the fewer follow him. Before them march their heroes. On snow they march as in a crowd, where the
/// followers are a part of the first one's model. Whose are they, and who of them is the strongest?
/// </summary>
public class ArmiesScene : TestScene
{
    private static readonly string[] Grounds = ["grass", "sand", "snow"];
    private static readonly string[] Troops =
    [
        "footman",
        "archer",
        "mason",
        "warden",
        "acolyte",
        "frostman",
        "shadow",
        "hireling",
    ];
    private static readonly string[] Heroes = ["knight", "ranger", "giant", "healer", "rider", "mage"];

    /// <summary>What each level wears over its clothes, and how tall it is.</summary>
    private static readonly (string Gear, float Size)[] Levels = [("", 1), ("veteran", 1.1f), ("champion", 1.25f)];

    private readonly List<(SceneObject Figure, int Player)> _figures = [];

    protected override void Build()
    {
        ContentFiles.Use();
        Resources.AddFolder(Machine.ContentFolder);
        for (var ground = 0; ground < Grounds.Length; ground++)
        {
            for (var x = -8; x <= 8; x++)
            {
                for (var y = -1; y <= 1; y++)
                {
                    Templates
                        .Find($"models/ground/{Grounds[ground]}")!
                        .Clone(PlaceOf(new(x, 3 - ground * 3 + y)), Quaternion.Identity);
                }
            }
        }

        for (var player = 1; player <= 8; player++)
        {
            for (var ground = 0; ground < Grounds.Length; ground++)
            {
                // The step of 3 gives a player another troop on each ground, while the eight
                // players on one ground all differ. Player 1 gets indices 1, 4 and 7: archer,
                // acolyte, hireling.
                var troop = Troops[(player + ground * 3) % Troops.Length];
                var cell = new Vector2Int(player * 2 - 9, 4 - ground * 3);
                var level = (player + ground) % Levels.Length;
                _figures.Add((March(troop, player, PlaceOf(cell) + new Vector3(0.3f, 0, 0), Levels[level]), player));
                if (Grounds[ground] == "snow")
                {
                    // The last entry is still the troop recorded just above, so this has to run
                    // before the hero is added. Level 0 asks for two followers, level 2 for none.
                    foreach (var part in _figures[^1].Figure.FindAll<MeshRenderer>())
                        part.Mesh = Followers.Behind(part.Mesh!, Levels.Length - 1 - level);
                }
                // Level 1 gets one follower, at 0.3 - 0.32 = -0.02 from the middle of the cell;
                // level 0 gets a second at -0.34.
                for (var i = level + 1; Grounds[ground] != "snow" && i < Levels.Length; i++)
                    March(troop, player, PlaceOf(cell) + new Vector3(0.3f - (i - level) * 0.32f, 0, 0), ("", 0.5f));
                _figures.Add(
                    (
                        March(
                            Heroes[(player + ground) % Heroes.Length],
                            player,
                            PlaceOf(cell with { Y = cell.Y - 1 }),
                            ("", 1)
                        ),
                        player
                    )
                );
            }
        }

        SmallMap.Eye(new(0, 11.5f, -9.6f), 50).IsMain = true;
    }

    private static Vector3 PlaceOf(Vector2Int cell) => HexCube.FromOffset(cell).ToPosition();

    private static SceneObject March(string troop, int player, Vector3 place, (string Gear, float Size) level)
    {
        var figure = Templates.Find($"models/troops/{troop}")!.Clone(place, EulerAngles.ToRotation(new(0, 90, 0)));
        if (level.Gear != "")
            Templates.Find($"models/troops/{level.Gear}")!.Clone(figure);
        figure.LocalScale = new(level.Size);
        // Painting comes after the gear is put on, so that the gear's renderers can take the
        // owner's colour too.
        Owners.Give(figure, player);
        figure.Get<AnimationPlayer>()?.Play("Walk");
        return figure;
    }

    [Fact]
    public void EveryColumnTellsWhoseItIs()
    {
        Open(1600, 900);
        Run(0.4f);
        var seen = Screenshot("usual", fine: true);
        foreach (var (figure, player) in _figures)
        {
            // The point aimed at rises with the figure's scale, so it stays at the same part of
            // the body for a champion of 1.25 as for a plain troop.
            var on = Camera.Main!.ToScreen(figure.Position + Vector3.UnitY * 0.25f * figure.Scale.Y);
            float ShareOf(int other) => seen.ShareOfHue(Owners.ColourOf(other), new(on.X, on.Y), 13);
            // MaxBy keeps the first of equals, so a figure showing no player's hue would count as
            // player 1's. The minimum share of 0.08 below keeps that from passing.
            var likeliest = Enumerable.Range(1, 8).MaxBy(ShareOf);
            Assert.True(
                likeliest == player && ShareOf(player) > 0.08f,
                $"the {figure.Name} of player {player} looks like player {likeliest}'s"
            );
        }
    }
}
