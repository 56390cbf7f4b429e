/*
 * Checks what happens to a workshop map between its JSON form and the other members of a room.
 * Normalised runs CustomMapInfo.Refresh, which fills in defaults and turns times into numbers.
 * Exchange then packs a record into a positional array, sends it through MessagePack bytes and
 * parses it again. The remaining tests cover damaged maps, the win ratio and the look-up of a
 * created game's map.
 */
namespace Hexmarch.Tests;

using global::Game.Defines;
using Kiv;
using MessagePack;
using project.game.define;

/// <summary>Workshop maps, and their exchange between the members of a room.</summary>
public class MapTests : RecordTest
{
    /// <summary>
    /// The three times are written in three ways, and the two players differ in isUser, since
    /// normalising treats a user's aiMode differently from a computer player's.
    /// </summary>
    private const string WorkshopMap = """
        {
          'id': 3, 'map_no': 'A12', 'name': 'Ford', 'tags': [1, 4],
          'create_time': '2024-01-02 03:04:05', 'update_time': '2024-01-02T03:04:05+01:00', 'version_time': '2024-01-02',
          'user': {'userId': 'u', 'nickName': 'Ann'},
          'data': {
            'viewShow': true, 'seed': 99,
            'mapConfig': {'goldDisabled': true, 'teamMode': true, 'timeOut': 60000, 'rankRule': 'score', 'expMultiplier': 1.5},
            'playerList': [
              {'identity': 1, 'isUser': true, 'user': {'id': 'u', 'buildConfig': {'castle': 2}, 'heroList': ['1-0']}, 'data': {'aiMode': 'hell', 'group': 1}},
              {'identity': 2, 'isUser': false, 'data': {'aiMode': 'hard', 'difficulty': 3}, 'detail': {'rank': 2, 'bonusTags': ['first', 'fast']}}
            ]
          }
        }
        """;

    [Fact]
    public void AMapReachesTheOtherMembersOfARoomUnchanged()
    {
        // Normalised first, so that both sides of the comparison hold the forms that Refresh
        // produces.
        var sent = Normalised(WorkshopMap);

        var received = Exchange(CustomMapInfo.fields, sent);

        // The version's time is declared as a text; normalising again makes it a number.
        CustomMapInfo.Refresh(received);
        AssertContains(sent, received, path: "map");
        // AssertContains lets additional members pass. Comparing the parsed rules strictly also
        // catches a default, filled in on arrival, that would change how the game plays.
        Assert.Equivalent(
            MapConfig.Parse(sent["data"]["mapConfig"]),
            MapConfig.Parse(received["data"]["mapConfig"]),
            strict: true
        );
    }

    [Fact]
    public void TheRankKeySurvivesTheExchange() =>
        Assert.Equal("custom-A12", Exchange(CustomMapInfo.fields, Normalised(WorkshopMap))["rankKey"].Text);

    /// <summary>
    /// Names do not travel, only positions, so the title must stay at index 27 of the packed array.
    /// </summary>
    [Fact]
    public void TheTitleTravelsInThePlaceWherePeersLookForIt() =>
        Assert.Equal("The Ford", Define.Compact(CustomMapInfo.fields, Tree("{'title': 'The Ford', 'rating': 4}"))![27]);

    /// <summary>
    /// A multiplier that was not sent must arrive as 1, but a 0 that was sent must stay 0. The
    /// exchange therefore has to keep "missing" and "zero" apart.
    /// </summary>
    [Theory]
    [InlineData("{'teamMode': true}", 1)]
    [InlineData("{'expMultiplier': 0}", 0)]
    [InlineData("{'expMultiplier': 2}", 2)]
    public void EveryMemberPlaysWithTheSameExperience(string rules, float multiplier) =>
        Assert.Equal(multiplier, MapConfig.Parse(Exchange(MapConfigData.fields, Tree(rules)))!.ExpMultiplier);

    [Fact]
    public void AWorkshopMapIsNormalisedOnce()
    {
        var map = Normalised(WorkshopMap);

        // Times become Unix seconds, and a text without a zone is read as UTC. The update time
        // names the same clock time at +01:00, so it is 3600 less than the creation time. The type
        // and classes are not in the map and come from defaults.
        AssertHas(
            "{'type': 'battle', 'classes': 'stage', 'create_time': 1704164645, 'update_time': 1704161045, 'version_time': 1704153600}",
            map
        );
        // The user's 'hell' is replaced by 'easy', while the computer player below keeps 'hard'.
        AssertHas(
            "{'aiMode': 'easy', 'group': 1, 'difficulty': 0, 'characterId': 1}",
            map["data"]["playerList"][0]["data"]
        );
        Assert.Equal("hard", map["data"]["playerList"][1]["data"]["aiMode"].Text);
        // A second pass over the result must change nothing, so Refresh has to accept times that
        // are already numbers.
        Assert.Equal(map.ToString(), Normalised(map.ToString()).ToString());
    }

    [Fact]
    public void ADamagedWorkshopMapDoesNotEndTheList()
    {
        var maps = Tree(
            """
            [
              {'create_time': 'yesterday', 'type': null, 'data': {'playerList': [7]}},
              null,
              {'type': 'pvp', 'classes': 'battle'},
              {'data': {'playerList': 'many\nlines'}}
            ]
            """
        );

        // No entry may throw, not even the null one, which has no assertion of its own. Nor may
        // one log an error, as nothing here claims any.
        foreach (var map in maps)
            CustomMapInfo.Refresh(map);

        AssertHas("{'create_time': 0, 'update_time': 0, 'type': 'battle'}", maps[0]);
        AssertHas("{'type': 'pvp', 'classes': 'battle', 'openRatio': 0}", maps[2]);
        AssertHas("{'data': {'playerList': []}}", maps[3]);
    }

    /// <summary>
    /// The fraction is rounded to two decimals, halves to the even digit, and then multiplied by
    /// 100: 0.125 gives 12 and 0.375 gives 38. For 1 of 7, 0.14 * 100 is 14.000000000000002 in
    /// floating point. No battles give 0 instead of a division by zero.
    /// </summary>
    [Theory]
    [InlineData(8, 1, 12)]
    [InlineData(8, 3, 38)]
    [InlineData(3, 1, 33)]
    [InlineData(7, 1, 14.000000000000002)]
    [InlineData(0, 1, 0)]
    public void TheShareOfWinsIsRoundedToWholePercent(int battles, int wins, double percent) =>
        Assert.Equal(
            percent,
            Normalised($"{{'current_battle_number': {battles}, 'current_battle_success_number': {wins}}}")[
                "openRatio"
            ].Number
        );

    [Fact]
    public void ACreatedGameFindsItsMapWithoutAddingToTheTable()
    {
        LoadContent();
        var campaign = Define.GetRefererData(ChallengeMapData.type);

        // A known id yields the table's own object, not a copy. An unknown id yields an empty
        // object, and a type without such a table yields null.
        Assert.Same(campaign["3"], Parse(MapCreateInfo.fields, "[5, 3]")["info"]);
        AssertJson("{}", Parse(MapCreateInfo.fields, "[5, 999]")["info"]);
        AssertJson("null", Parse(MapCreateInfo.fields, "[7, 3]")["info"]);
        // The empty object for 999 must not have been stored in the shared table by the look-up.
        Assert.False(campaign.Has("999"));
    }

    private static Json Normalised(string json)
    {
        var map = Tree(json);
        CustomMapInfo.Refresh(map);
        return map;
    }

    /// <summary>
    /// Going through real bytes matters: the receiver gets untyped arrays and numbers, not the
    /// objects that Compact returned.
    /// </summary>
    private static Json Exchange(FieldList fields, Json record)
    {
        var bytes = MessagePackSerializer.Serialize(Define.Compact(fields, record));
        return Define.Parse(fields, MessagePackSerializer.Deserialize<object?>(bytes));
    }

    /// <summary>Parsing fills in the fields that the sender left out, so only what was sent is compared.</summary>
    private static void AssertContains(Json sent, Json received, string path)
    {
        // Walks down what was sent. Objects may have gained members, but lists must have the same
        // length; the path, such as map.data.playerList[1], tells where a difference lies.
        if (sent.IsObject)
        {
            Assert.All(
                sent.Members,
                member => AssertContains(member.Value, received[member.Key], $"{path}.{member.Key}")
            );
        }
        else if (sent.IsList)
        {
            Assert.Equal(sent.Count, received.Count);
            Assert.All(sent, (entry, index) => AssertContains(entry, received[index], $"{path}[{index}]"));
        }
        else
        {
            Assert.True(sent.SameAs(received), $"{path}: sent {sent}, received {received}");
        }
    }
}
