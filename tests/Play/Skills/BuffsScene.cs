/*
 * Lays out the effects in four rows, starts them by timed calls and checks by pixels that each one
 * is seen. Build fills the list of stands through AddRow, and OpenBuffs and ShowOthers later pick
 * their share of it by the prefix of the effect's path. The test compares a picture with the
 * effects to one without them, around each wearer.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Game.Defines;
using global::Core.Defines;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// Every effect of the buff table on somebody who may get it, and below them the effects of no table.
/// </summary>
public class BuffsScene : EffectGallery
{
    /// <summary>
    /// Serves twice: Build splits the buffs into two rows by it, and AddRow puts a house under
    /// these names whatever their kind.
    /// </summary>
    private static readonly string[] OnBuildings = ["zeal", "morale", "stone", "unrest", "rumour", "Find"];

    private readonly List<(string Effect, Fighter Wearer)> _stands = [];

    protected override void Build()
    {
        BuildMeadow(distance: 12.5f);
        var effects = GameCoreManager
            .single.GetAll<BuffDefine>()
            .Select(buff => buff.effect)
            .OfType<string>()
            .Distinct()
            .ToArray();
        AddRow(5, "Buff", effects.Intersect(OnBuildings));
        AddRow(2, "Buff", effects.Except(OnBuildings));
        var others = Resources
            .NamesOf<SceneObject>()
            .Where(name => name.StartsWith("Effects/Other/") && Templates.Find(name)!.Get<WarpEffect>() is not null)
            .Select(name => name.Split('/')[^1])
            .ToArray();
        AddRow(0, "Other", others.Where(name => !name.Contains('-')));
        AddRow(-3, "Other", others.Where(name => name.Contains('-')));
        // Both timers hang on the first wearer, so the rows must be filled before this.
        var starter = _stands[0].Wearer;
        starter.CallLater("buffs", OpenBuffs, after: 0.2f);
        starter.CallLater("others", ShowOthers, after: 1.6f, every: 2);
    }

    [Fact]
    public void EveryBuffAndOtherEffectIsSeenOnItsWearer()
    {
        Open(1920, 1080);
        // By 1.85 seconds the buffs have been open since 0.2 and the others were shown at 1.6.
        // Their next turn is due at 3.6.
        Run(1.85f);
        var worn = Screenshot("worn");
        // Must follow the first picture, since it closes the buffs and clears particles.
        var without = ScreenshotWithoutEffects(_stands.Select(stand => stand.Wearer));
        foreach (var (effect, wearer) in _stands)
        {
            var changed = ChangedPixels(without, worn, wearer.GetPosition(), reach: 55);
            Assert.True(changed > 80, $"{effect} changes only {changed} pixels");
        }
    }

    private void AddRow(int row, string kind, IEnumerable<string> effects)
    {
        var names = effects.ToArray();
        for (var i = 0; i < names.Length; i++)
        {
            // PickUp-x gives things/x, but a name with a second hyphen has three parts and ends as
            // a footman.
            var model = names[i] switch
            {
                _ when OnBuildings.Contains(names[i]) || names[i].StartsWith("LevelUp-") => "buildings/house",
                _ when names[i].Split('-') is ["PickUp", var item] => $"things/{item}",
                _ => "troops/footman",
            };
            // Centres the row on every second cell: four names stand at -3, -1, 1 and 3.
            var position = Fighter.Cell(i * 2 - names.Length + 1, row);
            _stands.Add(($"{kind}/{names[i]}", Place(model, position, player: 1 + i % 2)));
            Label(names[i], position);
        }
    }

    private void OpenBuffs()
    {
        foreach (var (effect, wearer) in _stands.Where(stand => stand.Effect.StartsWith("Buff/")))
            ObjectService.single.MakeEffect(effect, wearer.SceneObject)!.Get<BuffEffect>()!.Open(wearer.skin!);
    }

    private void ShowOthers()
    {
        foreach (var (effect, wearer) in _stands.Where(stand => stand.Effect.StartsWith("Other/")))
        {
            var isOverHead = effect is "Other/Find" or "Other/Win" or "Other/Lose";
            var position = wearer.GetPosition() + Vector3.UnitY * (isOverHead ? 0.5f : 0);
            ObjectService.single.MakeEffect(effect, position, Quaternion.Identity)!.Get<WarpEffect>()!.Show();
        }
    }
}
