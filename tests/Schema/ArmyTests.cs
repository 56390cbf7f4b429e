/*
 * Parses the raw rows of units, equipment, research, buildings and props, and compares the flags
 * that the schema derives from them. Gold serves as the number that both conditions and costs
 * read, so a single amount decides whether something is locked, too expensive or available.
 * Published data such as gold, science levels and legion numbers has to be set before the parse
 * that reads it.
 */
namespace Hexmarch.Tests;

using Kiv;
using project.game.define;

/// <summary>Units, their equipment and their research.</summary>
public class ArmyTests : RecordTest
{
    /// <summary>
    /// Levels 0 to 2, each with a condition of 10 gold and a cost of 20.
    /// </summary>
    private static readonly string ThreeLevels = $"[{Level(0)}, {Level(1)}, {Level(2)}]";

    /// <summary>
    /// With 0 gold the condition fails and the error is 'locked'; 10 gold meet it but don't pay the
    /// 20, so it is 'poor'; 20 do both. Level 2 is the last and can't be raised even with enough
    /// gold, and level 9 has no row at all.
    /// </summary>
    [Theory]
    [InlineData(0, 0, "{'open': false, 'conform': false, 'error': 'locked', 'update': false, 'state': 0, 'status': 0}")]
    [InlineData(
        0,
        10,
        "{'conform': true, 'satisfy': false, 'error': 'poor', 'update': false, 'state': 1, 'status': 1}"
    )]
    [InlineData(1, 20, "{'open': true, 'error': null, 'data': '1,2', 'update': true, 'state': 2, 'status': 2}")]
    [InlineData(2, 20, "{'isMax': true, 'satisfy': true, 'update': false, 'status': 3}")]
    [InlineData(9, 20, "{'levelInfo': null, 'satisfy': false, 'update': false, 'status': 0}")]
    public void AScienceShowsWhatItsNextLevelNeeds(int level, int gold, string expected)
    {
        GiveGold(gold);
        // The row itself carries no level; it is looked up in the published sciences under the id
        // 3.
        Define.SetRelationData(RelationData.SCIENCES, Json.Object().With("3", level));

        AssertHas(expected, Parse(ScienceInfo.fields, (ScienceInfo.Id, "3"), (ScienceInfo.Levels, ThreeLevels)));
    }

    [Fact]
    public void AUnitsTalentsTakeTheirLevelsFromTheSameRecord()
    {
        // The talent is stored as shared game data, without a level. Only the unit's own map says
        // that talent 3 stands at level 2.
        var talent = Parse(PowerInfo.fields, (PowerInfo.Id, "3"), (PowerInfo.Levels, ThreeLevels));
        Define.SetRefererData(PowerData.type, Json.Object().With("8", Json.Object().With("charge", talent)));

        var unit = Parse(
            UserUnitDetailInfo.fields,
            (UserUnitDetailInfo.UnitId, "8"),
            (UserUnitDetailInfo.PowerMap, "{'3': 2}")
        );

        AssertHas("{'level': 2, 'type': 3}", unit["powerInfo"]["charge"]);
        // The unit has to work on a copy: a level written into the shared talent would appear in
        // other units too.
        Assert.Equal(0, talent["level"].Int);
    }

    /// <summary>
    /// Zero health turns into the extra type 99 only while the state is 0. With state 3 the unit
    /// keeps that state, whatever its health.
    /// </summary>
    [Theory]
    [InlineData(0, 0, "{'type': 99, 'text': '待修理'}")]
    [InlineData(0, 3, "{'type': 3, 'text': '托管中'}")]
    [InlineData(10, 0, "{'type': 0, 'text': ''}")]
    public void AnIdleUnitWithoutHealthIsBroken(int health, int state, string expected) =>
        AssertHas(
            expected,
            Parse(UserUnitInfo.fields, (UserUnitInfo.Health, $"{health}"), (UserUnitInfo.Status, $"[{state}]"))[
                "status"
            ]
        );

    /// <summary>
    /// Place -1 is the reserve and state 0 is idle. The allow flags depend on these, and repair
    /// also on there being damage. The ok flag adds the price: 10 gold cover the repair at 10 but
    /// not the training at 11, so training is allowed and still not ok.
    /// </summary>
    [Theory]
    [InlineData(
        -1,
        0,
        30,
        "{'allowRepair': true, 'okRepair': true, 'allowTrain': true, 'okTrain': false, 'allowReady': true}"
    )]
    [InlineData(-1, 0, 0, "{'allowRepair': false, 'okRepair': false, 'allowTrain': true}")]
    [InlineData(-1, 2, 30, "{'allowRepair': false, 'okRepair': false, 'allowTrain': false, 'allowReady': false}")]
    [InlineData(2, 0, 30, "{'allowRepair': false, 'allowTrain': false, 'allowReady': false}")]
    public void OnlyAnIdleUnitInReserveCanBeRepairedOrTrained(int place, int state, int damage, string expected)
    {
        GiveGold(10);

        var unit = Parse(
            UserUnitDetailInfo.fields,
            (UserUnitDetailInfo.Index, $"{place}"),
            (UserUnitDetailInfo.Status, $"[{state}]"),
            (UserUnitDetailInfo.Repair, $"[0, {damage}, [{Cost(10)}]]"),
            (UserUnitDetailInfo.Train, $"[0, 1, [{Cost(11)}]]")
        );

        AssertHas(expected, unit);
    }

    /// <summary>
    /// Two given slots become five, where null and missing ones turn into records with id 0, so a
    /// reader can take their fields without a test. The prop list gets no such treatment and keeps
    /// its nulls.
    /// </summary>
    [Fact]
    public void FreeSlotsAreFilledWithEmptyRecords()
    {
        var unit = Parse(
            UserUnitDetailInfo.fields,
            (UserUnitDetailInfo.EquipList, "[null, [4]]"),
            (UserUnitDetailInfo.PropList, "[null, null]")
        );

        Assert.Equal([0, 4, 0, 0, 0], unit["equipList"].Select(slot => slot["id"].Int));
        Assert.All(unit["equipList"], slot => Assert.True(slot.IsObject));
        AssertJson("[null, null]", unit["propList"]);
    }

    [Fact]
    public void TwoPiecesOfEquipmentShowTheirDifferences()
    {
        var worn = Parse(UserEquipInfo.fields, (UserEquipInfo.Effect, "[['atk', '', '10'], ['def', '', '5']]"));
        var offered = Parse(UserEquipInfo.fields, (UserEquipInfo.Effect, "[['atk', '', '12'], ['hp', '', '3']]"));

        // Writes the differences into both records. Attack is 10 against 12, so -2 for the worn
        // piece and 2 for the offered one. Defence and health exist on one side only and count in
        // full, as 5 and 3.
        UserEquipInfo.CompareEffect(project.core.define.CompareInfo.Make(offered, worn));

        Assert.Equal([-2, 5], worn["effect"].Select(effect => effect["compare"].Int));
        Assert.Equal([2, 5], worn["effect"].Select(effect => effect["compareAbs"].Int));
        Assert.Equal([2, 3], offered["effect"].Select(effect => effect["compare"].Int));
    }

    [Fact]
    public void OnlyALegionsBuildingOfferTestsConditionsAndLimits()
    {
        GiveGold(10);
        // An offer finds its numbers by name: its own key followed by BuildNumber or BuildMax,
        // here for "tower" only.
        Define.SetRefererData(
            RelationGroupData.type,
            Tree("{'7': {'id': 7, 'key': 'towerBuildNumber'}, '8': {'id': 8, 'key': 'towerBuildMax'}}")
        );
        // Parsed for its effect alone: it publishes the legion's numbers 2 and 5, which the offers
        // below read.
        Parse(LegionInfo.fields, (LegionInfo.Data, "{'7': 2, '8': 5}"));

        AssertHas(
            "{'satisfy': false, 'allow': false, 'error': 'locked', 'isMax': true, 'content': '2,5'}",
            Parse(CreateLegionBuildInfo.fields, Offer("tower", 10))
        );
        // No group is named after "wall", so both of its numbers fall back to 0.
        AssertHas("{'isMax': false, 'content': '0,0'}", Parse(CreateLegionBuildInfo.fields, Offer("wall", 10)));
        // The ordinary offer has the same unmet condition of 99 and passes all the same, as only
        // its cost is tested: 10 gold are enough, 11 are not.
        AssertHas("{'satisfy': true, 'allow': true, 'error': null}", Parse(CreateBuildInfo.fields, Offer("tower", 10)));
        AssertHas("{'satisfy': false, 'error': 'poor'}", Parse(CreateBuildInfo.fields, Offer("tower", 11)));

        static string Offer(string key, int cost) =>
            $"[1, '{key}', 0, 0, 0, '', '', [{TextCondition(99)}], [{Cost(cost)}]]";
    }

    /// <summary>
    /// Mode 2 means usable, and then the right to sell doesn't make the prop a mere ware. In mode 1
    /// that right alone decides.
    /// </summary>
    [Theory]
    [InlineData(2, "true", "{'isUse': true, 'isOnlySell': false}")]
    [InlineData(1, "true", "{'isUse': false, 'isOnlySell': true}")]
    [InlineData(1, "false", "{'isUse': false, 'isOnlySell': false}")]
    public void APropIsUsedOrOnlySold(int mode, string canSell, string expected) =>
        AssertHas(expected, Parse(PropInfo.fields, (PropInfo.Mode, $"{mode}"), (PropInfo.CanSell, canSell)));

    /// <summary>
    /// One research level; the condition is lower than the cost, so that a test can meet the first
    /// and miss the second.
    /// </summary>
    private static string Level(int level) => $"[{level}, '', '', [{Condition(10)}], [{Cost(20)}]]";
}
