/*
 * Checks how legion records get their rights, sides and texts from a raw row together with the
 * state around it: the player's own data, the legion's data, the battle identity and the clock. A
 * test first stores that state, then parses a row, because the computed members are worked out
 * during parsing. AssertHas then compares only the members that a case names. The last two tests
 * cover the packed form of a map cell, once written and once read.
 */
namespace Hexmarch.Tests;

using Kiv;
using project.game.define;
using Battle = global::Game.Global;

/// <summary>Legions: who may do what.</summary>
public class LegionTests : RecordTest
{
    /// <summary>
    /// The player is 'me' in each case. As commander he may send out others but not himself; as a
    /// plain member he may leave, but only on his own row.
    /// </summary>
    [Theory]
    [InlineData("me", "me", "{'allowOut': false, 'allowLeave': false, 'allowRelieve': true, 'allowSelect': false}")]
    [InlineData("me", "other", "{'allowOut': true, 'allowLeave': false, 'allowRelieve': false, 'allowSelect': false}")]
    [InlineData("other", "me", "{'allowOut': false, 'allowLeave': true, 'allowRelieve': false, 'allowSelect': true}")]
    [InlineData(
        "other",
        "other",
        "{'allowOut': false, 'allowLeave': false, 'allowRelieve': false, 'allowSelect': true}"
    )]
    public void WhatThePlayerMayDoWithAMemberDependsOnWhoCommands(string commander, string member, string expected)
    {
        Define.SetRelationData(RelationData.INFO, Tree("{'userId': 'me'}"));
        Define.SetRelationData(
            RelationData.LEGION_INFO,
            Parse(LegionDetailInfo.fields, (LegionDetailInfo.Master, $"['{commander}']"))
        );

        // The row holds the member's id, as the first element of a list, and an empty text. The
        // fields after them are simply absent.
        AssertHas(expected, Parse(LegionUserInfo.fields, $"[['{member}'], '']"));
    }

    /// <summary>
    /// No player is stored and the row has no id, so both sides of the comparison are missing. Two
    /// missing ids must not count as the same person.
    /// </summary>
    [Fact]
    public void NobodyHasRightsBeforeSigningIn() =>
        AssertHas("{'isSelf': false, 'isMaster': false, 'isManager': false}", Parse(LegionUserInfo.fields, "[[]]"));

    /// <summary>
    /// The player's side is 1. With a battle on, holder 1 makes him the defender and attacker 1 the
    /// attacker; between sides 2 and 3 he has no part, even as an official. Without a battle, only
    /// an official may start one, and not against his own side's stronghold.
    /// </summary>
    [Theory]
    [InlineData(1, 1, true, false, "{'type': 'defend', 'allowDefendBattle': true, 'allowAttackBattle': false}")]
    [InlineData(2, 1, true, false, "{'type': 'attack', 'allowDefendBattle': false, 'allowAttackBattle': true}")]
    [InlineData(2, 3, true, true, "{'type': '', 'allowBattle': false, 'allowStartBattle': false}")]
    [InlineData(2, 0, false, true, "{'type': '', 'allowBattle': false, 'allowStartBattle': true}")]
    [InlineData(1, 0, false, true, "{'allowStartBattle': false}")]
    [InlineData(2, 0, false, false, "{'allowStartBattle': false}")]
    public void AStrongholdShowsThePlayersSideAndRights(
        int holder,
        int attacker,
        bool fighting,
        bool official,
        string expected
    )
    {
        // The manager's allowBattle is true in all cases, so the results differ only by the sides,
        // the battle and isOffice.
        var user = Tree("{'extend': {'legion': {}, 'managerInfo': {'allowBattle': true}}}");
        user["extend"]["legion"]["isOffice"] = official;
        Define.SetRelationData(RelationData.INFO, user);
        // The identity is static and outlives the test. It is put back before the assertion, so a
        // failed comparison does not leave 1 behind for other tests.
        var before = Battle.identity;
        Battle.identity = 1;

        var region = Parse(
            RegionDetail.fields,
            (RegionDetail.Identity, $"{holder}"),
            (RegionDetail.StartIdentity, $"{attacker}"),
            (RegionDetail.Battle, fighting ? "[0]" : "null")
        );
        Battle.identity = before;

        AssertHas(expected, region);
    }

    [Fact]
    public void ABattleTurnsItsCodesIntoWhatIsShown()
    {
        var battle = Parse(
            LegionBattleInfo.fields,
            (LegionBattleInfo.Type, "2"),
            (LegionBattleInfo.Reward, "[['user', 1, 5]]"),
            (LegionBattleInfo.ReceiveStatus, "false")
        );
        // The two objects land in different fields. The second becomes a list of key and value
        // pairs; the first cannot be used and is logged as an error while parsing goes on.
        var statistics = Parse(RegionAnalize.fields, "[{'1': 5}, {'1': 3, '2': 4}]");

        AssertHas("{'type': 'defend', 'receiveStatus': true, 'isMaster': null, 'showReward': false}", battle);
        Assert.True(battle["reward"][0]["receive"].Flag);
        AssertJson("[{'key': 'None', 'value': 3}, {'key': 'None', 'value': 4}]", statistics["beKill"]);
        // Claims that error, which would otherwise fail the test, and also demands that it was
        // logged.
        Errors.Expect("{\"1\":5}");
    }

    /// <summary>
    /// The texts mean "no time limit" and "expired". After 600 seconds an order of 60 is over,
    /// while one of 3600 has 3000 left and gets no text.
    /// </summary>
    [Theory]
    [InlineData(0, "不限时")]
    [InlineData(60, "已过期")]
    [InlineData(3600, "")]
    public void AnOrderOfTenMinutesAgoMayHaveExpired(int duration, string text)
    {
        var start = DateTools.GetNowTime() - 600;

        var order = Parse(
            LegionCommandInfo.fields,
            (LegionCommandInfo.StartTime, $"{start}"),
            (LegionCommandInfo.SustainTime, $"{duration}")
        );

        Assert.Equal(text, order["text"].Text);
    }

    [Fact]
    public void AnOrderIsSentWithItsCellAndRecipients()
    {
        var order = Tree(
            "{'type': 2, 'position': '3,-1', 'sustainTime': 60, 'userIds': ['7'], 'title': 'Go', 'description': 'Now'}"
        );

        // The order of the elements is the format. The cell '3,-1' becomes two bytes, with -1 as
        // 129 (128 + 1) and not as 255, and the user id turns from text into a number.
        object[] expected =
        [
            2,
            new byte[] { 3, 129 },
            60,
            new[] { 7 },
            "Go",
            "Now",
            0,
            new Dictionary<string, string>(),
        ];
        Assert.Equal(expected, LegionCommandInfo.Object(order));
    }

    [Theory]
    [InlineData(0, "'3,-1'")]
    [InlineData(2, "null")]
    public void OnlyATaskAtACellHasATarget(int type, string target)
    {
        // A byte array cannot be written as JSON, so the row is filled by index. The type is
        // element 4 and the cell element 14; moving either field in the schema means changing
        // these numbers.
        var row = new object?[OnlineTaskInfo.fields.Count];
        row[4] = type;
        row[14] = new byte[] { 3, 129 };

        AssertHas($"{{'target': {target}, 'position': {target}}}", Define.Parse(OnlineTaskInfo.fields, row));
    }
}
