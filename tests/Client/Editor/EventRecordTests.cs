namespace Hexmarch.Tests;

using project.core.view;
using project.game.view;

/// <summary>The record that the event dialog reads and writes, and how the list sums it up.</summary>
public sealed class EventRecordTests
{
    private readonly EventDialogVM _dialog = new(() => { }, () => { });

    [Fact]
    public void ANewEventOfTheMapHasEveryKeyThatAMatchReads()
    {
        _dialog.ResetFields(EventDialogVM.GlobalEvent);
        _dialog.TargetPosition = "3,4";

        var expected = """
            {"text":"","triggerType":0,"timeMode":2,"timeDelay":0,"timeAbsolute":0,"repeatCount":1,"messageKey":"",
            "messageEvent":0,"messageEntityType":0,"messageEntityKey":"","messageIdentity":0,"conditionKey":"PlayerCount",
            "conditionSource":2,"conditionEntityType":0,"conditionEntityKey":"","conditionField":"","conditionCompare":0,
            "conditionValue":0,"conditionCheckInterval":0,"actionType":0,"group":0,"enabled":true,"bindlingValue":0,
            "actionParams":["Rebellion","small","0"],"target":{"type":5,"position":"3,4"}}
            """;
        Assert.Equal(expected.ReplaceLineEndings(""), _dialog.CollectEvent().ToString());
    }

    [Theory]
    [InlineData("'timeAbsolute':2500", "timeAbsolute", "2000")]
    [InlineData("'repeatCount':3", "repeatCount", "0")]
    [InlineData("'repeatCount':0,'timeAbsolute':9000", "timeMode", "1")]
    [InlineData("'repeatCount':0,'timeMode':1,'timeDelay':9000", "timeDelay", "9000")]
    [InlineData("'text':''", "repeatCount", "1")]
    [InlineData("'conditionCompare':9", "conditionCompare", "5")]
    [InlineData("'triggerType':2", "conditionKey", "'Force'")]
    [InlineData("'triggerType':1", "messageEvent", "42")]
    [InlineData("'actionType':9", "actionParams", "['Sacrifice','']")]
    [InlineData(
        "'actionKey':'AttrChange','actionSubKey':'force','actionParams':-5",
        "actionParams",
        "['AttrChange','force','-5']"
    )]
    [InlineData("'actionParams':['TypeChange','guard']", "actionType", "3")]
    [InlineData("'actionParams':['Earthquake','big']", "actionParams", "['Earthquake','big','0']")]
    [InlineData("'text':''", "source", "{'type':5,'position':'1,2'}")]
    public void AnEventOfABuildingIsWrittenAsItWasUnderstood(string read, string key, string written)
    {
        var evt = Parse($"{{{read},'target':{{'position':'1,2'}},'source':{{'position':'1,2'}}}}");
        _dialog.LoadEvent(evt, EventDialogVM.CellEvent);
        Assert.Equal(written.Replace('\'', '"'), _dialog.CollectEvent()[key].ToString());
    }

    [Fact]
    public void OnlyTheSidesOfTheMapAreOfferedAsOwners()
    {
        _dialog.Sides = [1, 3];
        _dialog.LoadEvent(
            Parse("{'triggerType':3,'bindlingValue':3,'source':{'position':'1,2'}}"),
            EventDialogVM.CellEvent
        );
        Assert.Equal([ViewTools.L("EVENT_BINDLING_SELF"), ViewTools.L("EVENT_BINDLING_AI2")], _dialog.GetOwnerLabels());
        Assert.Equal(1, _dialog.OwnerIndex);
        _dialog.SetOwner(0);
        _dialog.SetEventType(Array.IndexOf(_dialog.GetEventTypeLabels(), ViewTools.L("EVENT_TYPE_BINDLING")));
        _dialog.SetSubType(1);

        var evt = _dialog.CollectEvent();
        Assert.Equal((1, "3"), (evt["bindlingValue"].Int, evt["actionParams"][1].Text));
    }

    [Theory]
    [InlineData("{'timeAbsolute':5999,'repeatCount':1}", "(5s)", "")]
    [InlineData("{'timeMode':1,'timeDelay':5999}", "(EVENT_EVERY 5s)", "")]
    [InlineData("{'triggerType':2,'conditionKey':'x','conditionCompare':3,'conditionValue':2}", "(x >= 2)", "")]
    [InlineData("{'triggerType':3,'bindlingValue':9}", "(?)", "")]
    [InlineData("{'triggerType':7,'actionParams':['AttrChange','x','-5']}", "", "(x -5)")]
    [InlineData("{'triggerType':7,'actionParams':['AttrChange','x','abc']}", "", "(x +0)")]
    [InlineData("{'triggerType':7,'actionParams':['TypeChange','x','3']}", "", "(x)")]
    public void TheListSumsUpAlsoWhatItDoesNotKnow(string evt, string trigger, string action)
    {
        trigger = trigger.Replace("EVENT_EVERY", ViewTools.L("EVENT_EVERY"));
        Assert.Equal(trigger, EventListDialog.GetTriggerDisplay(Parse(evt)).Detail);
        Assert.Equal(action, EventListDialog.GetEventTypeName(Parse(evt)).Detail);
    }

    private static Json Parse(string text) => Json.Parse(text.Replace('\'', '"'));
}
