namespace Hexmarch.Tests;

using System.Numerics;
using Game.Defines;
using Hexmarch.Engine;
using Kiv;

/// <summary>A meadow with a labelled stand for each effect, seen from as far as a player sees a battle.</summary>
public abstract class EffectGallery : TestScene
{
    /// <summary>Lays the ground, and looks at it from so far away.</summary>
    protected static void BuildMeadow(float distance)
    {
        ContentFiles.Use();
        GameCoreManager.single.OnInit();
        Resources.AddFolder(Machine.ContentFolder);
        EngineService.single.RegisterSkillPlans();
        for (var x = -16; x <= 16; x++)
        {
            for (var y = -8; y <= 12; y++)
                Templates.Find("models/ground/grass")!.Clone(Fighter.Cell(x, y), Quaternion.Identity);
        }
        var pilot = Pilot.Start();
        pilot.Distance = distance;
    }

    protected static Fighter Place(string model, Vector3 position, int player)
    {
        var fighter = Fighter.At(position, model);
        Owners.Give(fighter.skin!, player);
        if (model.StartsWith("troops/"))
            fighter.SceneObject.Angles = new(0, 110, 0);
        return fighter;
    }

    protected static void Label(string text, Vector3 below)
    {
        var label = new SceneObject(text)
        {
            Position = below + new Vector3(0, 0.05f, -0.85f),
            LocalScale = new(0.22f),
            Angles = new(90, 0, 0),
        };
        label.Add<WorldText>().Text = text;
    }

    /// <summary>
    /// The same moment without any effect. Flags and smoke move all the time, so an earlier picture would not do.
    /// </summary>
    protected Seen ScreenshotWithoutEffects(IEnumerable<Fighter> fighters)
    {
        var ownSmoke = fighters.SelectMany(fighter => fighter.skin!.FindAll<Particles>());
        foreach (var particles in Scenes.FindAll<Particles>().Except(ownSmoke))
            particles.Clear();
        foreach (var buff in Scenes.FindAll<BuffEffect>())
            buff.Close();
        return Screenshot("without");
    }

    /// <summary>How many pixels differ plainly between two pictures, around a place of the world.</summary>
    protected static int ChangedPixels(Seen before, Seen after, Vector3 place, int reach = 45)
    {
        var centre = MathTools.ToUIVector2(Camera.Main!.ToScreen(place + Vector3.UnitY * 0.3f));
        var changed = 0;
        for (var x = -reach; x <= reach; x++)
        {
            for (var y = -reach; y <= reach; y++)
            {
                var point = centre + new Vector2(x, y);
                if (!Seen.IsLike(before.At(point), after.At(point)))
                    changed++;
            }
        }
        return changed;
    }
}
