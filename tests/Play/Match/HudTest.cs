namespace Hexmarch.Tests.Hud;

using global::Game;
using global::Game.Basics;
using global::Game.Elements;
using Kiv;
using static GameDriver;

/// <summary>A battle with the HUD, and short cuts that give the player what he would take minutes to earn.</summary>
public abstract class HudTest : IDisposable
{
    /// <summary>The capital has roads to an own house and to a free one.</summary>
    protected const string Borders = "challenge/1";

    /// <summary>The player has a workshop of catapults.</summary>
    protected const string Siege = "challenge/6";

    /// <summary>The capital has a road to the great base of the player's team.</summary>
    protected const string Teams = "room/match/403";
    protected const string Duel = "match/1/101";

    protected GameDriver Game { get; private set; } = null!;
    protected Json State => Game.Page.state["handle"];
    protected static GamePlayer Player => PlayerService.single.GetCurrentPlayer()!;
    protected BuildElement Capital => Game.OwnCapital;
    protected BuildElement House => Game.Neighbours(Capital).First(IsOwn);
    protected BuildElement FreeHouse => Game.Neighbours(Capital).First(build => !IsOwn(build));

    // What the controls say that stand for things of the match.
    protected string Skill => State["skillList"][0]["name"].Text;
    protected string Talent => State["refreshCardInfo"]["list"][0]["name"].Text;

    protected string Offer(int index) => State["refreshShopInfo"]["list"][index]["info"]["name"].Text;

    protected static string ItemName(int id) => Define.GetRefererData("tool", $"{id}")["name"].Text;

    public void Dispose() => Game?.Dispose();

    protected void Open(string map, string language = English, Action? prepare = null) =>
        Game = InBattle(map, language, prepare);

    /// <summary>Makes each gesture, and expects that the match plays its command and no other.</summary>
    protected void ExpectCommands(params (GameAction? Command, Action Gesture)[] table)
    {
        foreach (var (line, (command, gesture)) in table.Index())
        {
            var before = Game.Commands.Count;
            gesture();
            Game.Play(0.6f);
            var sent = string.Join(' ', Game.Commands.Skip(before).Select(played => played.action));
            Assert.Equal($"line {line + 1}: {command}", $"line {line + 1}: {sent}");
        }
    }

    protected void Click(params string[] texts)
    {
        foreach (var text in texts)
            Game.Click(text);
    }

    protected void InMenu(BuildElement build, params string[] texts)
    {
        Game.Click(build);
        Click(texts);
    }

    protected void Change(Action<GameLogicModule> change)
    {
        var match = Game.Match.GameModule;
        match.FrameModule.WithoutFrames(() => change(match.GameLogicModule));
        Game.Play(0.6f);
    }

    protected void SetGold(int gold) => Change(rules => rules.AddGold(Player.id, gold - Player.gold));

    protected void GainLevels(int levels) =>
        Change(rules =>
        {
            for (var goal = Player.level + levels; Player.level < goal; )
                rules.AddExp(Player.id, 1, default);
        });

    protected void Become(BuildElement build, string kind, int troops) =>
        Change(rules =>
        {
            var data = rules.FindBuild(build.Offset)!;
            data.BattleProp.Health = troops + Define.GetRefererData("buildKey", kind)["levels"][0]["attr"]["13"].Int;
            rules.TryChangeBuild(data, kind);
        });

    /// <summary>The match's seed deals a hand, so the test writes into it.</summary>
    protected void Deal(params int[] cards)
    {
        foreach (var (slot, card) in cards.Index())
            Player.account.itemList[slot] = card;
        Game.LookAt(Capital);
        Game.Run(0.3f);
    }
}
