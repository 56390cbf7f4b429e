/*
 * Checks how sizes and places follow from texts, children and the window. Tests on styled markup
 * change the data with Bind and measure at once. Tests on window rules change the display size and
 * let a short Pass carry the change through. The expected numbers come from a canvas designed for
 * 1920 by 1080 and a gap of 16 between neighbours.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>Styled boxes follow their text, and rules follow the window.</summary>
public class LayoutTests : NodeTest
{
    /// <summary>
    /// The scale is the smaller of width / 1920 and height / 1080: for 960 by 1000 that is 0.5 and
    /// not 0.93.
    /// </summary>
    [Theory]
    [InlineData(1280, 720, 2 / 3f)]
    [InlineData(2560, 1080, 1)]
    [InlineData(960, 1000, 0.5f)]
    public void ANarrowWindowFitsTheWidthAndAWideOneTheHeight(int width, int height, float scale)
    {
        Open("<box Name='corner' class='at-bottom-right' style='width: 100px; height: 100px' />");
        Display.SetSize(width, height, fullScreen: false);
        Pass(0.04f);
        Assert.Equal(scale, SystemInput.scale, 0.001f);
        // The box's centre is 74 from both edges, half of its 100 plus a margin of 24, and shrinks
        // with the scale.
        Assert.True(Vector2.Distance(new(width - 74 * scale, 74 * scale), Middle("corner")) < 0.1f);
    }

    /// <summary>
    /// The second box starts after the first one's width and the gap of 16, and its own centre is 5
    /// further on. An empty text hides the first, and the gap must go with it, leaving just the 5.
    /// </summary>
    [Fact]
    public void ARowFollowsItsTextsAndClosesTheGapOfAHiddenOne()
    {
        Open(
            "<row><button Name='first' bind='v' show='v' /><box Name='second' style='width: 10px' /></row>",
            "{'v':'a'}"
        );
        var width = RectOf("first").Width;
        Bind("{'v':'a caption that is a good deal longer'}");
        Assert.True(RectOf("first").Width > width + 100);
        Assert.Equal(RectOf("first").Width + 16 + 5, Middle("second").X, 0.01f);
        Bind("{'v':''}");
        Assert.Equal(5, Middle("second").X, 0.01f);
        Bind("{'v':'a'}");
        Assert.Equal(width + 16 + 5, Middle("second").X, 0.01f);
    }

    /// <summary>
    /// Four columns have three gaps: (1000 - 48) / 4 = 238. With cells of at least 300, three fit,
    /// and they share what two gaps leave: (1000 - 32) / 3 = 322.67.
    /// </summary>
    [Theory]
    [InlineData("columns='4'", 238)]
    [InlineData("cell='300'", 322.67f)]
    public void TheCellsOfAGridShareItsWidth(string columns, float width)
    {
        Open($"<grid style='width: 1000px' bind='rows' {columns}><box /></grid>", "{'rows':[1,2,3,4,5]}");
        Assert.All(Get<ListHelper>().list, cell => Assert.Equal(width, cell.Get<RectNode>()!.Width, 0.01f));
    }

    /// <summary>
    /// The label grows about its middle, so the point set by code stays its centre.
    /// </summary>
    [Fact]
    public void WhatCodeHasPlacedStaysThereAndTakesTheSizeOfItsText()
    {
        Open("<label Name='tip' floating='true' bind='v' />", "{'v':'a'}");
        Named("tip").Position = new(300, 200, 0);
        Bind("{'v':'a longer text'}");
        Assert.Equal((new(300, 200), Get<Text>().PreferredWidth), (Middle("tip"), RectOf("tip").Width));
    }

    /// <summary>
    /// The window of 2560 by 1200 has a ratio of about 2.13. That is above 2, so the first rule
    /// takes 20 and adds its offset of 1. Where a rule leaves the size or the place alone, 100 and
    /// 0 are what the node has anyway.
    /// </summary>
    [Theory]
    [InlineData("<MaxRectSize maxWidthRatio='2' rect='10 10' maxRect='20 20' offsetRect='1 0' />", 21, 0)]
    [InlineData("<MaxRectSize maxWidthRatio='2' maxHeight='1300' rect='10 10' maxRect='20 20' />", 10, 0)]
    [InlineData("<MaxLocationSize maxHeight='1000' position='1 0 0' maxPosition='2 0 0' />", 100, 1)]
    [InlineData("<MaxLocationSize maxWidth='1000' position='1 0 0' maxPosition='2 0 0' />", 100, 2)]
    [InlineData("<RectSize min='10 10' max='30 30' />", 30, 0)]
    public void ARuleThatWasHiddenDuringAChangeCatchesUp(string rule, float width, float x)
    {
        Open($"<Object Name='node' Active='false'><RectNode />{rule}</Object>");
        Get<CanvasSize>().sizeList.Add(Get<NodeSize>());
        Display.SetSize(2560, 1200, fullScreen: false);
        Pass(0.04f);
        // The node was inactive when the window changed, so waking it has to apply the rule by
        // itself, without a further Pass.
        Named("node").Active = true;
        Assert.Equal((width, x), (RectOf("node").Width, Named("node").LocalPosition.X));
    }

    /// <summary>
    /// Sum adds 100, 60 and the offset of 10 to 170, which the limit cuts to 150. Max takes the
    /// taller child, 100, plus the offset.
    /// </summary>
    [Theory]
    [InlineData("Sum", 150)]
    [InlineData("Max", 110)]
    public void AnAdaptiveSizeFitsItsChildrenWithinItsLimits(string type, float height)
    {
        Open(
            $"""
            <Object Name='node'><RectNode /><AdaptiveSize auto='true' verticalType='{type}' offset='0 10' max='0 150' />
              <Object><RectNode SizeDelta='10 100' /><AdaptiveSize /></Object><Object><RectNode SizeDelta='10 60' /><AdaptiveSize /></Object>
            </Object>
            """
        );
        Get<AdaptiveSize>().Refresh();
        Assert.Equal(height, RectOf("node").Height);
    }

    [Fact]
    public void NodesFollowAnObjectOfTheWorld()
    {
        Open(
            "<Object Name='bound'><RectNode /><BindHelper dataKey='on' /></Object><Object Name='above'><RectNode /><FollowLocationHelper offset='0 50' /></Object>",
            "{'on':true}"
        );
        var camera = new SceneObject("camera") { LocalPosition = new(0, 0, -10) }.Add<Camera>();
        var target = Get<FollowLocationHelper>().target = new SceneObject("building");
        Get<BindHelper>().SetObj(target);
        target.LocalPosition = new(2, 1, 0);
        Pass(0.02f);
        var seen = MathTools.ToUIVector2(camera.ToScreen(target.Position));
        // Adding both distances lets one limit cover both nodes; the second stands 50 higher on
        // the screen.
        Assert.True(
            Vector2.Distance(seen, Middle("bound")) + Vector2.Distance(seen + new Vector2(0, 50), Middle("above"))
                < 0.1f
        );
    }

    /// <summary>
    /// Work that runs in each frame must not create garbage while nothing changes.
    /// </summary>
    [Fact]
    public void APageAtRestAllocatesNothing()
    {
        Open(
            "<page show='rows' title='BTN_DONE'><list bind='rows'><item titleFrom='.' event='e'><cost bind='.' /></item></list></page>",
            "{'rows':[1,2,3]}"
        );
        var canvas = Get<Canvas>();
        // Gives the page time to settle, so that the cost of building it stays out of the count.
        Pass(0.2f);
        var before = GC.GetAllocatedBytesForCurrentThread();
        // The two updates are called directly, and the canvas was looked up beforehand, so only
        // their own allocations on this thread lie between the two readings.
        Page.Update();
        canvas.Update();
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }
}
