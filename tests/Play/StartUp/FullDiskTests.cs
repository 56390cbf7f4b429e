namespace Hexmarch.Tests;

using Kiv;
using static GameDriver;
using static Hexmarch.Tests.Progress.ProgressSteps;
using static MenuSteps;

/// <summary>A disk that fills up during a battle, and has room again later.</summary>
public sealed class FullDiskTests
{
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheWinAndItsRewardAreSavedWhenThereIsRoomAgain(string language)
    {
        using var game = InMenu(language);
        var gold = Gold + Prices.Victory(mapId: 1);
        game.Click("MAP_TYPE_CAMPAIGN");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
        game.SetTroops(game.OwnCapital, 900);

        // A folder in the place of the temporary file, so that nothing can be written.
        var obstacle = game.Folder.At($"data/{PlayerCache.FileName}.new");
        Directory.CreateDirectory(obstacle);
        game.Conquer();
        game.ExpectToast("SAVE_FAILED");
        game.Screenshot("full-disk");
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");
        Assert.Equal(gold, Gold);

        Directory.Delete(obstacle);
        game.Run(21);
        Errors.Expect("could not be saved");
        game.Restart();
        game.PressPlay();
        game.Expect($"{gold}");
    }
}
