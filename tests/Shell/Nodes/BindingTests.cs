namespace Hexmarch.Tests;

using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>The state flows down the tree, and actions come back to the page.</summary>
public class BindingTests : NodeTest
{
    [Theory]
    [InlineData("", "click")]
    [InlineData("index='3'", "click #3")]
    [InlineData("clickDataKey='id' index='3'", "click 7")]
    [InlineData("key='k'", "click k")]
    [InlineData("key='k' clickData='d' index='3'", "click k d")]
    [InlineData("key='k' index='3'", "click k")]
    [InlineData("allData='true' key='k'", "click {\"id\":7}")]
    [InlineData("uiEvent='Buy' index='4'", "Buy #4")]
    [InlineData("uiEvent='Buy' index='4' setKey='id'", "Buy 7")]
    [InlineData("disabled='true'", "")]
    [InlineData("dataKey='missing'", "")]
    public void APressTakesTheRichestFormThatThePageHandles(string settings, string heard)
    {
        Open($"<Object Name='button'><Image /><ButtonHelper eventKey='e' {settings} /></Object>", "{'id':7}");
        Press(Middle("button"));
        Assert.Equal(heard, Heard());
    }

    [Fact]
    public void AChangeWithAKeyIsRaisedInBothForms()
    {
        Open("<toggle Name='toggle' bind='on' event='e' key='music' />", "{'on':true}");
        Press(Middle("toggle"));
        Assert.Equal("change music False, change False", Heard());
    }

    [Fact]
    public void AChildThatFailsIsLoggedAndItsSiblingsAreStillBound()
    {
        Open(
            "<Object><ShowHelper dataKey='n' dataType='Int' judgeValue='many' /></Object><label bind='n' />",
            "{'n':2}"
        );
        Assert.Equal("2", Texts());
        Errors.Expect("binding");
    }

    [Fact]
    public void KeysAndIndexesArePushedDownUnlessAChildKeepsItsOwn()
    {
        Open(
            """
            <Object><NodeHelper leaf='false' setKey='id' index='5' />
              <Object Name='takes'><NodeHelper refreshKey='true' /></Object>
              <Object Name='keeps'><NodeHelper key='own' index='2' fixedIndex='true' /></Object>
            </Object>
            """,
            "{'id':'a'}"
        );
        Bind("{'id':'b'}");
        Assert.Equal(("b", 5), KeyAndIndex("takes"));
        Assert.Equal(("own", 2), KeyAndIndex("keeps"));

        (string, int) KeyAndIndex(string name) =>
            (Named(name).Get<NodeHelper>()!.key, Named(name).Get<NodeHelper>()!.index);
    }

    [Fact]
    public void ARefreshKeyBindsOnlyItsOwnPartAndAsksItsConditionsAgain()
    {
        Open(
            "<label bind='n' /><box scope='part' refresh='part'><label bind='n' show='n > 1' /></box>",
            "{'n':1,'part':{'n':1}}"
        );
        Page.state["n"] = 2;
        Page.state["part"]["n"] = 3;
        Page.RefreshChildUI("part");
        Pass(0.02f);
        Assert.Equal("1|3", Texts());
    }

    [Theory]
    [InlineData("on", true)]
    [InlineData("zero", false)]
    [InlineData("!missing", true)]
    [InlineData("none", false)]
    [InlineData("list > 1", true)]
    [InlineData("name == 'two words'", true)]
    [InlineData("missing == ''", true)]
    [InlineData("missing == 0", true)]
    [InlineData("n == '3'", true)]
    [InlineData("on == 'true'", true)]
    [InlineData("on == false", false)]
    [InlineData("n >= list.[1]", false)]
    [InlineData("zero and on or n != 4", true)]
    [InlineData("on and zero or zero", false)]
    public void ConditionsShowAndHide(string condition, bool holds)
    {
        Open(
            $"<box Name='box' show=\"{condition}\" />",
            "{'on':true,'zero':0,'n':3,'none':[],'list':[1,5],'name':'two words'}"
        );
        Assert.Equal(holds, Named("box").Active);
    }

    [Theory]
    [InlineData("judge='UnEqual'", "false", true)]
    [InlineData("judge='Greater'", "true", false)]
    [InlineData("dataType='String' judgeValue='a'", "'A'", false)]
    [InlineData("dataType='Int' judge='GreaterOrEqual' judgeValue='3'", "3.9", true)]
    [InlineData("dataType='List' judge='Less' judgeValue='2'", "[1,2]", false)]
    [InlineData("dataType='Object' judge='Check' withKey='true' key='a'", "{'a':null}", false)]
    [InlineData("dataType='Object' judge='Check' judgeValue='a'", "{'a':0}", true)]
    [InlineData("dataType='Double' judge='Timer'", "900000", true)]
    [InlineData("dataType='Int' judge='CountDown' dateTime='true'", "1000", true)]
    public void AShowHelperFollowsItsComparison(string settings, string value, bool holds)
    {
        Open(
            $"<Object><ShowHelper dataKey='v' showItem='#a' hideItem='#b' {settings} /><Object Id='a' Name='a' /><Object Id='b' Name='b' /></Object>",
            $"{{'v':{value}}}"
        );
        Assert.Equal((holds, !holds), (Named("a").Active, Named("b").Active));
    }

    [Theory]
    [InlineData("<JudgeHelper leaf='false' dataType='List' judge='Greater' computeAKey='a' computeBKey='b' />", "yes")]
    [InlineData("<JudgeHelper leaf='false' dataKey='n' dataType='Int' judge='Less' bInt='1' />", "no")]
    [InlineData("<DeepIndexHelper dataKey='a' indexKey='n' dataType='String' helper='#text' />", "second")]
    [InlineData("<DeepKeyHelper dataKey='o' key='x' dataType='String' helpers='#text' />", "member")]
    [InlineData("<DeepDataHelper dataKey='n' dataType='String' helper='#text' />", "1")]
    [InlineData("<FormatHelper dataKey='n' format='[{0}]' helper='#text' />", "[1]")]
    public void ValuesReachOtherNodes(string helper, string shown)
    {
        Open(
            $"<Object>{helper}<Object Id='text'><Text /><TextHelper originText='yes' disableText='no' /></Object></Object>",
            "{'a':['first','second'],'b':[0],'n':1,'o':{'x':'member'}}"
        );
        Assert.Equal(shown, Texts());
    }

    [Fact]
    public void SwitchesAreOptionsThatReportTheirOwnValue()
    {
        Open(
            """
            <row>
              <box Name='a' class='card'><SwitchHelper dataKey='v' dataType='String' judgeValue='a' eventKey='e' isButton='true' on='#a' /><label Id='a' text='A' /></box>
              <box Name='b' class='card'><SwitchHelper dataKey='v' dataType='String' judgeValue='b' eventKey='e' isButton='true' on='#b' /><label Id='b' text='B' /></box>
            </row>
            <Object><SelectShowHelper dataKey='v'><list><Item key='a' obj='#x' /><Item key='b' obj='#y' /></list></SelectShowHelper>
              <label Id='x' bind='x' /><label Id='y' bind='y' />
            </Object>
            """,
            "{'v':'a','x':'one','y':'two'}"
        );
        Assert.Equal("A|one", Texts());
        Press(Middle("b"));
        Assert.Equal("change 'b'", Heard());
        Bind("{'v':'b'}");
        Assert.Equal("B|two", Texts());
    }

    [Fact]
    public void ASelectionAmongChildrenMarksThemAndEditsThePagesArray()
    {
        Open(
            "<box><SelectChildHelper leaf='false' dataKey='chosen' dataType='List' eventKey='e' /><box /><box /><box /></box>",
            "{'chosen':[0,2,9]}"
        );
        var selection = Get<SelectChildHelper>();
        Assert.Equal(
            [true, false, true],
            selection.child.Select(option => option.SceneObject.Get<StyledBox>()!.HasClass("on"))
        );
        selection.ChangeSelect(2, false);
        Assert.Equal("change [0,9]", Heard());
    }
}
