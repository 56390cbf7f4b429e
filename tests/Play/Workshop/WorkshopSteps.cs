/*
 * Gives the workshop tests their common steps, some on the servers directly and some through a
 * running game. Visit signs a named player in, starts a game on that account and clicks through to
 * the workshop. From there the steps for the game follow the screens: BeginMap opens the editor,
 * JoinCapitalsAndCheck finishes the island that it painted, and LeaveEditor goes back to the menu.
 * Publish needs no game: it puts a finished map on the servers under an author's account, for the
 * players to find.
 */
namespace Hexmarch.Tests;

using global::Game.Managers;
using Hexmarch.Engine;
using Hexmarch.Servers;
using Hexmarch.Tests.Online;
using Kiv;

/// <summary>What the tests of the workshop share.</summary>
public static class WorkshopSteps
{
    public static Json Drafts => GameSingleManager.single.GetLocalMaps();

    /// <summary>The player of this name, on a device of their own, in the workshop.</summary>
    public static GameDriver Visit(this TestServers servers, string name, string language = GameDriver.English)
    {
        // The caller owns the returned game and must dispose it.
        var game = new GameDriver(language, servers.Address);
        try
        {
            var account = servers.AccountOf(name);
            game.Launch();
            TestServers.LogInBefore(servers.LoginOf(account));
            game.EnterMenuWithAccount();
            game.Click("工坊");
            return game;
        }
        catch
        {
            // A step that fails here would leave the game running, since the caller has not
            // received it yet.
            game.Dispose();
            throw;
        }
    }

    public static Account AccountOf(this TestServers servers, string name)
    {
        // The name is part of the device's name too, so two names sign in from two devices.
        var account = servers.Server.Accounts.SignInGuest($"device of {name}");
        servers.Server.Accounts.SetPreference(account, "nickName", name);
        return account;
    }

    /// <summary>Publishes a copy of a campaign map without a game.</summary>
    public static string Publish(
        this TestServers servers,
        string author,
        int campaignMap,
        MapVersion version,
        string type = "battle"
    )
    {
        var file = File.ReadAllBytes(global::Game.Global.OfficialMapWithId($"{campaignMap}"));
        // The picture's file name is derived from the bytes of the map, so the map must be read
        // first. At least one file has to match, because picture[0] is read below.
        var picture = Directory.GetFiles(
            Path.Combine(Machine.ContentFolder, MapPictures.Folder),
            $"*.{MapPictures.NameOf(file)}"
        );
        var data = Json.Parse(PackedBytes.Read<string>(SavedMap.Read(file)["data"]));
        var maps = servers.Server.Maps;
        // The caller's version supplies everything except Data, which is replaced by that of the
        // campaign map.
        var map = maps.Create(servers.AccountOf(author).Id, type, "stage", version with { Data = data });
        maps.Receive(map.No, file);
        maps.Publish(map);
        servers.Server.Storage.Write(ObjectStore.Thumbnails, $"{map.No}.png", File.ReadAllBytes(picture[0]));
        return map.No;
    }

    extension(GameDriver game)
    {
        /// <summary>From the drafts into the editor: an island with two capitals that no road joins yet.</summary>
        public void BeginMap()
        {
            game.Click("WORKSHOP_NEW_MAP");
            game.WaitForScene("Create");
            game.PaintIsland();
            game.PlaceCapitals();
        }

        public void JoinCapitalsAndCheck()
        {
            // Needs the capitals that BeginMap has placed.
            game.DrawRoad((-6, -3), (6, 3));
            game.Click("检查");
            // Waits for the flag in the stored map, not for something on the screen.
            game.RunUntil(() => Editing.StoredMap["check"].Flag, "the check to pass");
        }

        public void LeaveEditor()
        {
            game.Click("退出编辑标题");
            game.WaitForScene("Main");
        }

        /// <summary>Clicks the button that starts a map, wins with an army that cannot lose, and leaves.</summary>
        public void Win(string button, string backIn = "Main")
        {
            game.Click(button);
            game.WaitForScene("Single");
            game.WaitForStart();
            // The troops must be set before Conquer, which fights with them.
            game.SetTroops(game.OwnCapital, 900);
            game.Conquer();
            game.Click("BATTLE_LEAVE");
            game.WaitForScene(backIn);
        }

        public void Rename(string oldName, string name)
        {
            game.Click("修改地图信息");
            game.Click("input-name");
            game.Press(Key.End);
            // One Backspace for each character, from the end of the field: "abc" takes three. So
            // oldName must be the text that stands in the field, or a part of it stays in front of
            // the new name.
            foreach (var _ in oldName)
                game.Press(Key.Backspace);
            game.Type(name);
            game.Click("BTN_CONFIRM");
        }

        /// <summary>A screenshot, once the toasts have gone and the pictures on the screen have been downloaded.</summary>
        public void LookAtWorkshop(string name)
        {
            game.RunUntil(() => game.Toasts.Count == 0, "the end of the toasts", seconds: 6);
            game.RunUntil(() => Scenes.FindAll<WebImageHelper>().All(HasPicture), "the pictures of the published maps");
            game.LookAtMenu($"workshop-{name}");
        }
    }

    /// <summary>
    /// A picture that is hidden, has no path or is out of view counts as ready, because waiting for
    /// its sprite could last until the time is up. The sprite is asked for only when the picture
    /// can be seen.
    /// </summary>
    private static bool HasPicture(WebImageHelper picture) =>
        !picture.IsShown
        || picture.path == ""
        || !picture.IsImageVisible()
        || picture.SceneObject.Get<Hexmarch.Engine.Canvases.Image>()!.Sprite is not null;
}
