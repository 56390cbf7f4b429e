namespace Hexmarch.Tests.Hud;

using System.Numerics;
using Kiv;
using project.game.view;
using static GameDriver;

/// <summary>Every panel of the HUD in both languages: out/play/hud-*.png. Each picture's layout is checked.</summary>
public sealed class HudLookTests : HudTest
{
    [Theory]
    [InlineData("left", 60, 360)]
    [InlineData("top", 640, 690)]
    [InlineData("buttons", 130, 480)]
    public void TheFiguresOfAnUpgradedBuildingAreSeenWhereverItStands(string where, int x, int y)
    {
        Open(Borders);
        var eye = Game.View.FreeCamera;
        eye.SetProcess(1.7f);
        eye.SetPosition(Capital.GetPosition());
        Game.RunUntil(
            () =>
            {
                var apart = new Vector2(x, y) - Game.PlaceOf(Capital);
                eye.SetPosition(eye.GetPoint() - new Vector3(apart.X, 0, apart.Y) * 0.01f);
                return apart.Length() < 8;
            },
            "the capital in its place"
        );
        Game.Click(Game.PlaceOf(Capital));
        Game.Expect("Holds, produces and earns more, but has less defence");
        Click("Fort");

        Game.RunUntil(() => Figures() is not null, "the new figures");
        Game.Run(1);
        Look($"figures-{where}");
        var bounds = Figures()!.Bounds;
        Assert.True(new SkiaSharp.SKRect(0, 0, 1280, 720).Contains(bounds), $"{bounds}");
        Assert.False(Game.Find("HUD_OVERVIEW").Bounds.IntersectsWith(bounds));

        static ScreenItem? Figures() => new ScreenContent().Items.FirstOrDefault(item => item.Text.Contains("Defence"));
    }

    [Theory]
    [InlineData("match/1/101")]
    [InlineData("match/1/102")]
    [InlineData("match/1/103")]
    public void ALargeMinimapIsKeptAndTheNextBattleOpensBesideIt(string map)
    {
        Open(map);
        Click("HUD_VIEW", "HUD_LARGE", "HUD_VIEW");
        Game.JumpTo("Main");
        SelectMap(map);
        Game.JumpTo("Single");
        Game.WaitForStart();
        Game.Run(2);
        Game.Screenshot($"large-minimap-{map.Replace('/', '-')}");
        Assert.Equal(2, Game.View.MiniMap.scale);
        Assert.True(Game.View.IsClearOfHud(Capital.GetPosition()), "the own capital is covered");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ThePanelsOfABattle(string language)
    {
        Open(Borders, language);
        Game.Play(2);
        Look("start");

        Become(House, "watch", troops: 40);
        InMenu(House);
        Look("menu");
        InMenu(Game.EnemyCapital);
        Look("menu-enemy");

        Click("HUD_DEPLOY");
        Game.Drag([Capital, FreeHouse], beforeRelease: () => Look("standing-order"));
        Click("HUD_DEPLOY");
        Game.Play(1);
        InMenu(Capital);
        Look("menu-order");
        Game.Press(Game.PlaceOf(Capital));
        Game.MoveTo(Game.PlaceOf(Capital) + new Vector2(16, 0));
        Game.Run(0.5f);
        Look("hold");
        Game.Release();

        SetGold(30);
        InMenu(Capital, "HUD_BADGE");
        Click(ItemName(1));
        Game.Play(3);
        InMenu(Capital, "HUD_BADGE_CHANGE", "HUD_BADGE_LEVEL_2");
        Look("badges");
        Click("HUD_ALL_BADGES");
        Look("all-badges");
        Click("close", "HUD_SHOP");
        Game.Click(Offer(0), 0);
        Game.Click(Offer(4));
        Game.Play(3);
        Look("shop");
        Click("HUD_ALL_ITEMS");
        Look("all-items");
        Click("close", "HUD_CLOSE");

        Game.Drag(Skill, Capital, beforeRelease: () => Look("aiming"));
        Game.Play(12);
        GainLevels(2);
        Click("HUD_HEROES", "HUD_RECRUIT_HERO");
        Look("recruit");
        Game.Click("HUD_RECRUIT", 0);
        Game.Play(1);
        Look("talent-owed");
        InMenu(Capital);
        Look("hero-inside");
        Click("HUD_CHOOSE_TALENT");
        Look("level-up");
        Click(Talent);
        Game.Play(1);
        Click(Talent, "HUD_TALENTS", "HUD_VIEW");
        Look("talents");
        Click("HUD_ALL_TALENTS");
        Look("all-talents");

        Click("close", "HUD_VIEW", "HUD_BUILDINGS", "HUD_OVERVIEW");
        Game.Run(1.5f);
        Click("HUD_DEPLOY");
        Game.Drag(Game.PlaceOf(House), Game.PlaceOf(Capital));
        Click("HUD_DEPLOY", "HUD_GROUPS");
        Game.Click(Game.PlaceOf(Capital));
        Game.Click(Game.PlaceOf(House));
        Look("overview");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheChoiceOfMachines(string language)
    {
        Open(Siege, language);
        InMenu(Game.EnemyCapital, "HUD_SIEGE");
        Look("machine");
        Click("close");
        Become(House, "machine", troops: 20);
        InMenu(Game.EnemyCapital, "HUD_SIEGE", "HUD_CHOOSE_ALL");
        Look("machines");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheBarsAndTheHandOfAMatch(string language)
    {
        Open(Duel, language);
        // New gold rises over the button above it for a moment.
        Game.AllowLayoutFault("cr-gold-row");
        SetGold(5);
        BuffBar.OnProductionAccel(1);
        Game.Run(2);
        // The longest description, on the card that stands closest to the window's edge.
        const int Incite = 29;
        Deal(Incite, Incite, Incite, Incite, Incite);
        Game.Press(CardHandTests.PlaceOfCard(4));
        Game.Run(0.5f);
        Look("cards");
        Game.Release();

        const int Cheer = 33;
        Deal(Cheer, Cheer, Cheer, Cheer, Cheer);
        SetGold(50);
        AimCard(Game.PlaceOf(Capital), "card-aimed");
        AimCard(Game.PlaceOf(Game.Neighbours(Capital)[0]), "card-refused");

        project.game.view.BattleView.OnDoubleGold();
        Game.Run(2);
        GainLevels(1);
        BuffBar.OnProductionAccel(2);
        TagBanner.Show("FIRST_CAPTURE", Player.name, ColorTools.Get("Player", "Player1"));
        Game.Run(0.7f);
        Look("match-news");

        Click("HUD_OVERVIEW");
        Game.Run(1.5f);
        Look("match-overview");
    }

    private void AimCard(Vector2 target, string name)
    {
        Game.Drag(CardHandTests.PlaceOfCard(1), target, beforeRelease: LookAtSign);

        void LookAtSign()
        {
            Game.Run(0.3f);
            Look(name);
        }
    }

    private void Look(string name) => Game.Screenshot($"hud-{name}");
}
