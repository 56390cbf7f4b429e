/*
 * Shows a whole Country with marching troops and uses it for two checks: that buildings show their
 * owner's colour from several views, and that fog darkens unseen ground. Build makes the country,
 * spreads 300 Marchers over its Ways and starts the Pilot, which the first test then steers before
 * taking a picture. The fog test uses the same scene but switches on the shared GroundFog, which
 * it must switch off again.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>
/// The board as players see it: a country of 60 by 40 cells, 20 buildings of eight players, 300 troops on its roads.
/// Drag pans, the wheel zooms, the right button turns.
/// </summary>
public class BoardScene : TestScene
{
    private Country _country = null!;
    private Pilot _pilot = null!;

    protected override void Build()
    {
        Resources.AddFolder(Path.Combine(Places.Root, "content"));
        _country = new();
        _country.Build();
        var random = new SeededRandom(3);
        string[] kinds = ["footman", "archer", "mason", "hireling", "warden"];
        for (var i = 0; i < 300; i++)
        {
            var way = _country.Ways[i % _country.Ways.Count];
            // Each way begins at the building it was laid from, so its first cell finds the owner.
            // Find would give owner 0 for a cell without a building.
            var player = _country.Buildings.Find(one => one.Cell == way[0]).Owner;
            var figure = Templates.Find($"models/troops/{kinds[player % kinds.Length]}")!.Clone();
            Owners.Give(figure, player);
            var marcher = figure.Add<Marcher>();
            marcher.Way = [.. way.Select(_country.PlaceOf)];
            marcher.Aside = random.Next(4, 14) / 100f;
            // Scatters the troops along their ways, so that those sharing a way do not all start
            // at its first cell.
            marcher.Passed = random.Next(0, 1000) / 1000f * (way.Length - 1);
        }
        _pilot = Pilot.Start();
    }

    /// <summary>Walks to and fro between two buildings.</summary>
    private sealed class Marcher : Component
    {
        /// <summary>
        /// Needs at least two places before the first frame, since EachFrame reads a place and the
        /// one after it. Country only keeps ways that have a step.
        /// </summary>
        public Vector3[] Way = [];
        public float Passed;

        /// <summary>How far to the right of the road's middle he keeps.</summary>
        public float Aside;

        protected override void WhenStarted() => SceneObject.Get<AnimationPlayer>()?.Play("Walk");

        protected override void EachFrame()
        {
            // The whole part of Passed picks the leg and the rest is the share of it walked. The
            // remainder keeps the next index in range: with five places, 3.9 + 0.2 becomes 0.1,
            // back on the first leg.
            Passed = (Passed + Stage.Clock.Delta * 0.55f) % (Way.Length - 1);
            var from = Way[(int)Passed];
            var to = Way[(int)Passed + 1];
            // The turn is set before the position, because Right depends on it and decides to
            // which side Aside moves him.
            SceneObject.LocalAngles = new(0, MathF.Atan2(to.X - from.X, to.Z - from.Z) * Vectors.ToDegrees, 0);
            SceneObject.LocalPosition =
                Vector3.Lerp(from, to, Passed % 1) + SceneObject.Right * Aside + Vector3.UnitY * 0.01f;
        }
    }

    [Theory]
    [InlineData("middle", 0, 0, 15, 50, 0)]
    [InlineData("near", -3.4f, 5.6f, 7, 42, 0)]
    [InlineData("far", 0, -1, 34, 55, 0)]
    [InlineData("low", 4, -6, 12, 24, 40)]
    [InlineData("coast", 19, 3, 8, 38, -30)]
    public void EveryBuildingTellsWhoseItIs(string view, float x, float z, float distance, float pitch, float yaw)
    {
        Open(1600, 900);
        _pilot.Target = new(x, 0, z);
        _pilot.Distance = distance;
        _pilot.Pitch = pitch;
        _pilot.Yaw = yaw;
        Run(3);
        var seen = Screenshot(view, fine: true);

        var camera = Camera.Main!;
        foreach (var (cell, kind, owner) in _country.Buildings)
        {
            var on = camera.ToScreen(_country.PlaceOf(cell) + Vector3.UnitY * 0.3f);
            // Buildings outside the picture, or within 60 points of its edge, are left out, as the
            // circle measured around them could be cut off.
            if (on.X is < 60 or > 1540 || on.Y is < 60 or > 840)
                continue;
            // The circle shrinks as on.Z grows, to fit the building's size in the picture: 33
            // points at 15, but 14 at 34.
            var reach = (int)(500 / on.Z);
            Assert.True(
                seen.ShareOfHue(Owners.ColourOf(owner), new(on.X, on.Y), reach) > 0.06f,
                $"whose is the {kind} at {on}?"
            );
        }
    }

    [Fact]
    public void WhatNobodyHasSeenLiesInTheDark()
    {
        Open(1280, 720);
        // A picture of 40 by 40 points over 40 by 40 units; the player knows a circle of 6 around the middle.
        var fog = new Picture(40, 40);
        for (var i = 0; i < 1600; i++)
        {
            // Writes the first of each pixel's four bytes. The value is 0 up to 5.5 from the
            // middle, 127 at a distance of 6 and 255 from 6.5 on.
            fog.Pixels[i * 4] = (byte)(
                255 * Math.Clamp(new Vector2(i % 40 - 19.5f, i / 40 - 19.5f).Length() - 5.5f, 0, 1)
            );
        }

        GroundFog.Picture = fog;
        GroundFog.Size = new(40, 40);
        GroundFog.IsOn = true;
        try
        {
            Frames(2);
            var seen = Screenshot("fog", fine: true);
            var camera = Camera.Main!;
            float Light(Vector3 place) => seen.At(new(camera.ToScreen(place).X, camera.ToScreen(place).Y)).G;
            // The first place is about 1.1 from the middle, where the fog is 0; the second is
            // about 8.5 away, where it is 255.
            Assert.True(Light(new(0.4f, 0, -1)) > 2 * Light(new(-8.4f, 0, -1)));
        }
        finally
        {
            // The switch is static and would outlive this test, so it is turned off even when the
            // check fails.
            GroundFog.IsOn = false;
        }
    }
}
