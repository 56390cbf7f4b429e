namespace Hexmarch.Tests;

using static GameDriver;
using static WorkshopSteps;

/// <summary>The workshop of a player without an account.</summary>
public sealed class OwnMapsTests
{
    [Fact]
    public void AMapIsMadeCheckedTestedAndPlayedFromTheList()
    {
        using var game = MenuSteps.InMenu();
        game.Click("工坊");
        game.BeginMap();
        game.Click("检查");
        game.Expect("该建筑未链接其他建筑，请检查");
        game.JoinCapitalsAndCheck();

        game.Click("EDITOR_TEST");
        game.WaitForScene("Single");
        game.WaitForStart();
        game.GiveUp();
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Create");
        Assert.Equal(1, Editing.DetailAt(-6, -3)["identity"].Int);

        game.LeaveEditor();
        game.Expect("WORKSHOP_CHECKED");
        game.Win("WORKSHOP_PLAY");
        game.Expect("WORKSHOP_WON");

        game.Restart();
        game.PressPlay();
        game.WaitForScene("Main");
        game.Click("工坊");
        game.Expect("WORKSHOP_WON");
        game.Click("WORKSHOP_EDIT");
        game.WaitForScene("Create");
        Assert.Equal(1, Editing.DetailAt(-6, -3)["identity"].Int);

        // Without a word, the editor would open an empty map.
        game.LeaveEditor();
        File.WriteAllText(Editing.StoredFile, "cut off");
        game.Click("WORKSHOP_EDIT");
        game.ExpectToast("地图文件已损坏，原文件已另存");
        Errors.Expect("is damaged");
        game.Expect("WORKSHOP_NOT_SAVED");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void DraftsAreRenamedCopiedAndDeletedAndTheRestAsksForAServer(string language)
    {
        using var game = MenuSteps.InMenu(language);
        game.Click("工坊");
        game.Expect("WORKSHOP_NO_DRAFTS");
        game.LookAtWorkshop("no-drafts");
        foreach (
            var tab in new[]
            {
                "WORKSHOP_PUBLISHED",
                "WORKSHOP_STAGES",
                "WORKSHOP_BATTLES",
                "WORKSHOP_COLLECTED",
                "WORKSHOP_AUTHORS",
            }
        )
        {
            game.Click(tab);
            game.Expect("WORKSHOP_OFFLINE");
        }
        game.LookAtWorkshop("offline");
        game.Click("WORKSHOP_TO_DRAFTS");

        game.BeginMap();
        game.JoinCapitalsAndCheck();
        game.LeaveEditor();
        game.Rename(Drafts[0]["name"].Text, "Causeway");
        game.Expect("Causeway");
        game.Rename("Causeway", " ");
        game.ExpectToast("WORKSHOP_NEEDS_NAME");
        Assert.Equal("Causeway", Drafts[0]["name"].Text);
        Assert.False(Drafts[0].Has("mapFile"), "the stored record holds a path of this device");
        game.Click("上传");
        game.ExpectToast("MENU_NEEDS_SERVER");

        game.Click("WORKSHOP_COPY");
        game.ExpectToast("已复制");
        Assert.Equal(File.ReadAllBytes(Editing.FileOf(Drafts[0])), File.ReadAllBytes(Editing.FileOf(Drafts[1])));
        game.Click("WORKSHOP_PLAY", 1);
        game.Expect("体验地图提示");
        game.Click("BTN_CONFIRM");
        game.Click("WORKSHOP_NEW_MAP");
        game.WaitForScene("Create");
        game.LeaveEditor();
        game.Expect("WORKSHOP_NOT_SAVED");
        game.LookAtWorkshop("drafts");

        game.Click("删除", 1);
        game.Click("BTN_CANCEL");
        Assert.Equal(3, Drafts.Count);
        var copy = Drafts[1]["name"].Text;
        game.Click("删除", 1);
        game.Click("BTN_CONFIRM");
        game.ExpectGone(copy);
        Assert.Equal(2, Drafts.Count);
        game.Expect("Causeway");
    }
}
