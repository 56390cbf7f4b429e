/*
 * Compares what the cards, the replay's bar and a building's menu show with the state of the
 * battle behind them. Tests open their own game with InBattle and hand it a method where the room
 * or a setting must be changed before the battle begins: ChooseFriendOrFoe, CoverWithFog or
 * PlayInTeamsOfTwo. Surrender takes the player out while others fight on, and the two tests about
 * being out start from there.
 */
namespace Hexmarch.Tests.Match;

using global::Game;
using global::Core.Defines;
using global::Game.Managers;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using static GameDriver;

/// <summary>The screens around the map say of its sides and buildings what the map says, and no more.</summary>
public class SightTests
{
    private static GameSingleManager Profile => GameSingleManager.single;

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void EveryScreenGivesASideItsColourOnTheMap(string language)
    {
        // Without waitForStart: false the battle would already be running, and the cards shown
        // before it could not be read.
        using var game = InBattle("match/1/101", language, ChooseFriendOrFoe, waitForStart: false);
        Colour[] ownAndRival = [SideLook.Colour(Relation.Self), SideLook.Colour(Relation.Enemy)];
        game.RunUntil(() => CardColours().Count == 2, "the cards of both sides");
        game.Run(0.5f);
        game.Screenshot("colours-ready");
        Assert.Equal(ownAndRival, CardColours());

        game.WaitForStart();
        game.Drag([game.OwnCapital, game.Neighbours(game.OwnCapital)[0]]);
        game.Play(10);
        game.GiveUp();
        game.Screenshot("colours-result");
        // After giving up, the rival's card comes first, so the same two colours are expected in
        // reverse order.
        Assert.Equal(ownAndRival.Reverse(), CardColours());

        game.Click("BATTLE_REPLAY");
        game.WaitForScene("Record");
        game.Run(1);
        game.Screenshot("colours-replay");
        Assert.Equal(ShowType.Relation, Global.showType);
        Assert.Equal(ownAndRival, SwatchColours());
        game.Click("HUD_VIEW");
        game.Click("HUD_COLOURS_PLAYER");
        game.Run(0.2f);
        // Coloured by player, a side shows the colour of its number and no longer that of friend
        // or foe, so the swatches change although the sides do not.
        Assert.Equal([Player(1), Player(2)], SwatchColours());

        static Colour Player(int number) => ColorTools.Get("Player", $"Player{number}");

        // Needs an open dialog whose headers have a background colour; it throws if either is
        // missing.
        static List<Colour> CardColours() =>
            DialogView
                .GetActiveRoot()!
                .FindAll<Element>(withClass: "ready-player-header")
                .ConvertAll(header => header.Style.BackgroundColor!.Value);

        static List<Colour> SwatchColours() =>
            Scenes
                .FindAll<StyledBox>()
                .FindAll(box => box.HasClass("swatch") && box.SceneObject.IsShown)
                .ConvertAll(box => box.SceneObject.Get<Image>()!.Colour);
    }

    /// <summary>As in the bar of the battle. A team has no seat from which to watch.</summary>
    [Fact]
    public void InAReplayATeamsBuildingsCountForThePlayerWithTheirColours()
    {
        using var game = InBattle("room/match/403");
        game.Play(10);
        game.GiveUp();
        game.Click("BATTLE_REPLAY");
        game.WaitForScene("Record");
        game.Run(1);
        game.Screenshot("replay-teams");
        Assert.Equal([3, 3, 3, 3], game.Page.state["playerList"].Select(side => side["detail"]["build"].Int));
    }

    [Fact]
    public void AClickOnABuildingInTheFogTellsNoFigures()
    {
        using var game = InBattle("challenge/2/hell");
        game.Click(game.OwnCapital);
        // The player's own capital fills the same list. So the empty one below is due to the fog
        // and not to a menu that never has figures.
        Assert.NotEmpty(game.Page.state["handle"]["menuValue"]);
        game.Press(Key.Escape);
        game.Click(game.EnemyCapital);
        game.Screenshot("fog-building");
        // Finding the attack button shows that the enemy capital's menu did open; an unopened menu
        // would have no figures either.
        game.Find("HUD_ALL_ATTACK");
        Assert.Empty(game.Page.state["handle"]["menuValue"]);
    }

    [Theory]
    [InlineData("room/match/401", English)]
    [InlineData("room/match/401", Chinese)]
    [InlineData("room/match/403", English)]
    public void WhoIsOutWithoutALivingPartnerSeesTheWholeMap(string map, string language)
    {
        using var game = InBattle(map, language, CoverWithFog);
        // The fog has to hide the enemy's figures at first, or the last check would pass without
        // anything having been uncovered.
        Assert.False(game.EnemyCapital.ShowHealth());
        Surrender(game);
        game.Expect(Local("BATTLE_PLACE", 4));
        game.Click("BATTLE_WATCH");
        game.Play(2);
        game.Screenshot("out-in-the-fog");
        Assert.All(game.Buildings, build => Assert.True(build.ShowHealth()));
    }

    [Fact]
    public void WhoIsOutReadsThatTheTeamCanWinOnlyWhileAPartnerFights()
    {
        using var game = InBattle("room/match/801", prepare: PlayInTeamsOfTwo);
        Surrender(game);
        game.Expect("BATTLE_OUT_HINT");
        // Splits the living players into partners and opponents. The player himself is out and
        // drops off the list, so in teams of two others[true] holds one side.
        var others = PlayerService
            .single.GetPlayerList()!
            .Where(side => side.isPlayer && side.live)
            .ToLookup(side => Global.IsPartner(side.account));
        var partner = Assert.Single(others[true]);
        // FindAll has gathered the partner's buildings before the first one changes hands, so the
        // loop does not depend on the owners it changes. Without buildings the partner is
        // defeated, and the hint has to go.
        foreach (var build in game.Buildings.FindAll(build => build.State.IdentityNumber == partner.id))
            game.HandOver(build, others[false].First());
        game.PlayUntil(() => !game.Shows("BATTLE_OUT_HINT"), "the partner's defeat");
        game.Expect("失败");

        static void PlayInTeamsOfTwo()
        {
            var room = Profile.GetRoomInfo();
            // The whole-number division puts seats 0 and 1 into group 1, seats 2 and 3 into group
            // 2, and so on.
            foreach (var (index, seat) in room["roomData"]["playerList"].Index())
                seat["data"]["group"] = 1 + index / 2;
            Profile.SelectRoomInfo(room);
        }
    }

    /// <summary>
    /// Gives up through the pause menu and plays until the offer to watch appears. The battle is
    /// not over when this returns, because other sides are still fighting.
    /// </summary>
    private static void Surrender(GameDriver game)
    {
        game.Click("BATTLE_PAUSE");
        game.Click("放弃确认标题");
        game.Click("BTN_CONFIRM");
        game.PlayUntil(() => game.Shows("BATTLE_WATCH"), "the defeat");
    }

    private static void ChooseFriendOrFoe() => CacheTools.SetVal("SHOW-USER-TYPE", "relation", player: false);

    /// <summary>
    /// Has to run before the battle is built from the room. The map's data and the room's each hold
    /// a viewShow, and both are cleared so that they agree.
    /// </summary>
    private static void CoverWithFog()
    {
        var room = Profile.GetRoomInfo();
        room["mapInfo"]["data"]["viewShow"] = false;
        room["roomData"]["viewShow"] = false;
        Profile.SelectRoomInfo(room);
    }
}
