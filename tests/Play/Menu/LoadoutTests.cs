namespace Hexmarch.Tests.Progress;

using Kiv;
using static GameDriver;
using static MenuSteps;
using static ProgressSteps;

public class LoadoutTests
{
    private const int Treasury = 1;
    private const int InnerWall = 2;
    private const int Druid = 3;

    private static int CastleStrengthen => Profile.GetBuildConfig()["castle"];

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void AChangedStrengtheningIsKeptInAPlanAndWorksInTheNextBattle(string language)
    {
        using var game = InMenu(language);
        var gold = Gold;
        game.ClickAll("main-loadout", NameOf("strengthen", "castleGold"), NameOf("strengthen", "castleWall"));
        game.Look("loadout-strengthenings");
        game.Expect("DIAMOND_BALANCE");
        game.ClickAll("COLLECTION_BUY", "BTN_DONE", "LOADOUT_SAVE", "BTN_CONFIRM");
        Assert.Equal(gold - Prices.Strengthening("castleWall"), Gold);

        game.Click(NameOf("strengthen", "castleWall"), 0);
        game.ClickAll(NameOf("strengthen", "castleGold"), "BTN_DONE");
        Assert.Equal(Treasury, CastleStrengthen);
        game.Look("loadout");
        game.Click("当前出战");
        game.Look("loadout-commanders");
        game.ClickAll(NameOf("character", "marshal"), "COLLECTION_USE", "BTN_CONFIRM", "back");

        game.StartCampaign();
        foreach (var upgrade in (string[])["fort", "castle"])
        {
            game.SetTroops(game.OwnCapital, 60);
            game.Click(game.OwnCapital);
            game.Click(upgrade);
            game.PlayUntil(() => game.OwnCapital.State.Key == upgrade, upgrade);
        }
        game.SetTroops(game.OwnCapital, 100);
        game.Click(game.OwnCapital);
        game.Click("power");
        game.Play(1);
        Assert.Equal(45 + 30, PlayerService.single.GetCurrentPlayer()!.baseBuild!.AbilityProp.Attr.Defense);
    }

    [Fact]
    public void WhatIsNotOwnedCannotBePicked()
    {
        using var game = InMenu();
        game.ClickAll("main-loadout", "Treasury", "Inner Wall");
        game.Click(new System.Numerics.Vector2(5, 5));
        game.ExpectGone("Inner Wall");
        Assert.Equal(Treasury, CastleStrengthen);

        game.ClickAll("Marshal Aylin", "Druid Vera");
        game.ExpectToast("LOADOUT_NOT_RECRUITED");
        Assert.Equal(0, Profile.GetSelectCharacterId());
    }

    [Fact]
    public void ThreePlansAreEditedByThemselvesAndMoveUpWhenOneIsDeleted()
    {
        using var game = InMenu(prepare: () =>
        {
            Profile.SetUserAttr("gold", 50_000);
            Profile.BuyCharacter(Druid);
            Profile.BuyStrengthen(InnerWall);
            Profile.SaveCurrentToSaved();
            Profile.SaveCurrentToSaved();
            Profile.RenameSaved(0, "<b>Rush");
            Profile.RenameSaved(1, "方案7");
            Profile.SetSavedStrengthen(1, "cannon", 999);
        });
        game.Click("main-loadout");
        game.Expect("空方案");
        game.ClickAll("LOADOUT_SAVE", "BTN_CONFIRM", "LOADOUT_SAVE");
        game.Expect("方案已满描述");
        game.ClickAll("BTN_CONFIRM", "Plan 3", "Druid Vera", "Treasury", "Inner Wall", "BTN_DONE");
        game.Expect("<b>Rush");
        Assert.Equal(4, game.Texts.Count(text => text == "Heavy Shot"));
        Assert.Equal((0, Treasury), (Profile.GetSelectCharacterId(), CastleStrengthen));
        game.Look("loadout-full");

        game.Click("删除", 0);
        game.Click("BTN_CONFIRM");
        game.ExpectGone("Plan 3");
        game.Expect("Plan 1");
        game.ClickAll("COLLECTION_USE", "BTN_CONFIRM", "back");

        Assert.Equal((Druid, InnerWall), (Profile.GetSelectCharacterId(), CastleStrengthen));
        game.Expect("Druid Vera");
    }
}
