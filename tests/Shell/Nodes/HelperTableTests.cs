/*
 * Checks template helpers by opening a small page of markup, giving it JSON data, and reading back
 * texts, sizes, places, turns or raised events. AHelperShows runs the long table: a row puts one
 * helper on a fixed page and names a look, which Look turns into a string to compare. The facts
 * after it cover cases that need cameras, meshes, time or pointer gestures. Open, Bind, Pass,
 * Press, Named, Get and Heard come from NodeTest. The page has to be opened before its objects can
 * be looked up, and values that are set from code go in before the Bind or Pass that uses them.
 */
namespace Hexmarch.Tests;

using System.Globalization;
using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>One line for each small helper that no template uses yet: its settings, a value, and what is to be seen.</summary>
public class HelperTableTests : NodeTest
{
    // The helper stands on "node". The page does not bind what lies below it: a, b and c show the flags that they are
    // told, "s" scales by a number, "t", "u" and "news" show texts.
    private const string Screen = """
        <Object Id='node' Name='node'><RectNode SizeDelta='100 50' /><Image />{0}
          <Object Id='a'><RectNode /><Text Content='A' /><ShowHelper /></Object>
          <Object Id='b'><RectNode /><Text Content='B' /><ShowHelper /></Object>
          <Object Id='c'><RectNode /><Text Content='C' /><ShowHelper /></Object>
          <Object Id='s' Name='s'><ScaleHelper max='9' /></Object>
          <Object Id='t'><Text /><TextHelper dataKey='n' /></Object>
          <Object Id='u'><Text /><TextHelper /></Object>
          <Object Id='news'><Text /><ChatItemHelper text='#news' textKey='text' /></Object>
        </Object>
        """;

    /// <summary>
    /// A row gives the helper's markup, the JSON for 'v', the look to read and the expected string.
    /// A, B and C turn up in the texts unless the helper hides or overwrites them. Rows that
    /// calculate also use n, which is 3: Subtract with 5 gives 2 and Multiply with 2 gives 6, both
    /// read as the scale of 's' and both under its max of 9. AngleHelper maps its value to a full
    /// turn: 25 as Int is a quarter, 90 degrees, and 0.5 as One is 180, plus the offset of 10.
    /// </summary>
    [Theory]
    // Texts
    [InlineData("<CodeHelper dataKey='v' textList='#t, #u' />", "'7x9'", "texts", "A|B|C|7|x")]
    [InlineData("<Text /><LogHelper />", "0", "texts", "d c line|A|B|C")]
    [InlineData("<RankHelper dataKey='v' first='#a' second='#b' text='#c' />", "2", "texts", "B")]
    [InlineData("<RankHelper dataKey='v' first='#a' second='#b' text='#c' />", "4", "texts", "4")]
    [InlineData("<ChatNewHelper dataKey='chat' channelKey='v' item='#news' />", "'team'", "texts", "A|B|C|second")]
    [InlineData("<ChatNewHelper dataKey='chat' channelKey='v' item='#news' />", "'empty'", "texts", "A|B|C")]
    // Logic
    [InlineData("<StarHelper dataKey='v' type='Ten' child='#a, #b, #c' />", "3", "texts", "A|B")]
    [InlineData("<ComputeHelper compute='Subtract' computeAKey='v' computeBKey='n' child='#s' />", "5", "scale", "2")]
    [InlineData("<ComputeHelper compute='Multiply' computeAKey='v' computeBKey='n' child='#s' />", "2", "scale", "6")]
    [InlineData("<SatisfyHelper dataKey='v' child='#t' />", "true", "texts", "A|B|C|3")]
    [InlineData("<SatisfyHelper dataKey='v' child='#t' />", "false", "texts", "A|B|C")]
    // Routing
    [InlineData(
        "<MultipleListHelper dataKey='v' list='#row' /><Object Id='row'><MultipleItemHelper show='#a' hide='#b' /></Object>",
        "[]",
        "texts",
        "B|C"
    )]
    [InlineData("<TimeOutHelper dataKey='v' list='#a, #b' />", "false", "texts", "C")]
    [InlineData("<DeepHelper dataKey='v' child='#t' />", "{'n':8}", "texts", "A|B|C|8")]
    [InlineData("<MultipleListHelper dataKey='v' list='#a, #b, #c' />", "[1,2]", "texts", "A|B")]
    [InlineData(
        "<RepeatHelper dataKey='v' item='#star' /><Object Id='star' Active='false'><Text Content='*' /></Object>",
        "2",
        "texts",
        "A|B|C|*|*"
    )]
    [InlineData("<GroupHelper dataKey='v' />", "false", "alpha", "0.4")]
    [InlineData("<GroupHelper dataKey='v' />", "true", "alpha", "1")]
    // Look-up tables
    [InlineData(
        "<SelectColorHelper dataKey='v'><list><Item key='x' color='#f00' /></list></SelectColorHelper>",
        "'x'",
        "colour",
        "255 0 0"
    )]
    [InlineData(
        "<SelectLocationHelper dataKey='v' local='true' defaultPosition='9 9 0'><list><Item key='x' position='3 4 0' /></list></SelectLocationHelper>",
        "'x'",
        "place",
        "3 4"
    )]
    [InlineData(
        "<SelectLocationHelper dataKey='v' local='true' defaultPosition='9 9 0' />",
        "'no such key'",
        "place",
        "9 9"
    )]
    [InlineData(
        "<SelectRectHelper dataKey='v' rect='#node'><list><Item key='x' rect='30 40' /></list></SelectRectHelper>",
        "'x'",
        "size",
        "30 40"
    )]
    [InlineData(
        "<SelectShowHelper dataKey='v'><list><Item key='x' obj='#a' /><Item key='y' obj='#b' /></list></SelectShowHelper>",
        "'y'",
        "texts",
        "B|C"
    )]
    [InlineData("<SelectOutlineHelper dataKey='v' outline='#a' />", "false", "texts", "B|C")]
    [InlineData(
        "<SelectListHelper dataKey='list' simple='true' selectKey='v' item='#option' /><Object Id='option' Active='false'><SwitchHelper on='#on' /><Object Id='on' Active='false'><Text Content='!' /></Object></Object>",
        "1",
        "texts",
        "A|B|C|!"
    )]
    [InlineData(
        "<MapTagHelper dataKey='v' item='#tag' /><Object Id='tag' Active='false'><Text /><TextHelper local='true' /><MapTagItemHelper label='#tag' /></Object>",
        "['8','9']",
        "texts",
        "A|B|C|Puzzle|Defence"
    )]
    // Places, sizes and turns
    [InlineData(
        "<DeepDataHelper dataKey='v' dataType='Bool' helper='#place' /><Object Id='place' Name='place'><LocationHelper local='true' showPosition='1 2' hidePosition='3 4' /></Object>",
        "true",
        "other place",
        "1 2"
    )]
    [InlineData("<RectHelper dataKey='v' rect='#node' showRect='1 2' hideRect='3 4' />", "true", "size", "1 2")]
    [InlineData("<RectHelper dataKey='v' rect='#node' showRect='1 2' hideRect='3 4' />", "false", "size", "3 4")]
    [InlineData("<AngleHelper dataKey='v' axle='Z' dataType='Int' />", "25", "turn", "90")]
    [InlineData("<AngleHelper dataKey='v' axle='Z' type='One' offset='0 0 10' />", "0.5", "turn", "190")]
    [InlineData(
        "<AngleHelper dataKey='v' axle='Z' type='Value' dataType='String' values='low, middle, high' />",
        "'middle'",
        "turn",
        "180"
    )]
    public void AHelperShows(string helper, string value, string look, string shown)
    {
        // The helper goes in as a format argument, so braces inside it are not parsed, while the
        // page text itself may hold no single brace but those of {0}. The value is pasted into the
        // JSON as it stands, which is why text values carry their own quotes in the rows. The
        // other keys feed particular rows: LogHelper shows date, category and value as 'd c line',
        // and ChatNewHelper shows the last message of the chosen channel, 'second' for 'team' and
        // nothing for 'empty'.
        Open(
            string.Format(CultureInfo.InvariantCulture, Screen, helper),
            $"{{'v':{value},'n':3,'list':[0,0,0],'date':'d','category':'c','value':'line','chat':{{'team':[{{'text':'first'}},{{'text':'second'}}],'empty':[]}}}}"
        );
        // No Pass stands between Open and this look, so a helper has to show its result by the
        // time Open returns.
        Assert.Equal(shown, Look(look));
    }

    /// <summary>
    /// The key is unknown when the page opens, so the helper has to keep looking for it: a texture
    /// that is registered later must still arrive without a new Bind.
    /// </summary>
    [Fact]
    public void ANodeShowsTheTextureThatIsRegisteredUnderItsKey()
    {
        Open("<Object><RawImage /><TextureHelper key='radar' /></Object>");
        Assert.Null(Get<RawImage>().Texture);
        var radar = new Picture(2, 2);
        SystemInput.Add("radar", radar);
        Pass(0.02f);
        Assert.Same(radar, Get<RawImage>().Texture);
        // The registration is made outside the page, so it is taken out by hand to keep the key
        // free for whatever runs next.
        SystemInput.image.Remove("radar");
    }

    /// <summary>
    /// Ties three things together: the cell text '1,2' read as an offset coordinate, the projection
    /// of that cell by the camera, and the place where the pointer hits the node.
    /// </summary>
    [Fact]
    public void ANodeStandsOverItsCellAndIsClickedThere()
    {
        Open(
            """
            <Object Id='eye' Position='0 1 -3'><Camera /></Object>
            <Object Name='sign'><RectNode SizeDelta='40 40' /><Image />
              <PositionHelper dataKey='cell' camera='#eye' /><ButtonHelper eventKey='e' />
            </Object>
            """,
            "{'cell':'1,2'}"
        );
        var seen = Get<Camera>().ToScreen(HexCube.FromOffset(new(1, 2)).ToPosition());
        // A point behind the camera would also project to some place on the screen, so the depth
        // is checked before the place is compared.
        Assert.True(seen.Z > 0);
        // The whole vector is compared, so the node takes over the depth of the projected point as
        // well as its X and Y.
        Assert.Equal(seen, Named("sign").Position);
        Press(new(seen.X, seen.Y));
        Assert.Equal("click", Heard());
    }

    /// <summary>
    /// The list names 'far' first, but it starts inactive, so 'near' is the camera in use. The
    /// choice sticks: a camera earlier in the list that wakes up does not take over until the
    /// current one is switched off.
    /// </summary>
    [Fact]
    public void TheReadOutOfTheDeviceKeepsToTheCameraThatIsInUse()
    {
        Open(
            """
            <Object><Text /><DeviceInfo list='#far, #near' /></Object>
            <Object Id='far' Name='far' Active='false'><Camera /></Object><Object Id='near' Name='near'><Camera /></Object>
            """
        );
        var info = Get<DeviceInfo>();
        // The markup names no text for the read-out, so it is handed over here, before the Pass
        // that writes into it.
        info.text = Get<Text>();
        Named("near").Get<Camera>()!.Target = new(30, 20);
        Pass(0.02f);
        Assert.Contains("camera: (30, 20)", Texts());
        Named("far").Active = true;
        // The camera is read straight after the flags change, with no Pass, so the answer must be
        // right at the moment of asking.
        Assert.Same(Named("near"), info.camera!.SceneObject);
        Named("near").Active = false;
        Assert.Same(Named("far"), info.camera!.SceneObject);
    }

    /// <summary>
    /// Builds a skinned model with one bone and a plain figure that shares its mesh, then lets
    /// CopyMeshBones give the figure a skinned renderer of its own.
    /// </summary>
    [Fact]
    public void AMeshThatGetsBonesFollowsThem()
    {
        var model = new SceneObject("model").Add<SkinnedRenderer>();
        var bone = new SceneObject("arm", model.SceneObject);
        model.Bones.Add(bone);
        var figure = new SceneObject("figure");
        var mesh = figure.Add<MeshRenderer>().Mesh = new();
        mesh.Positions.AddRange([Vector3.Zero, Vector3.UnitX, Vector3.UnitY]);
        mesh.Triangles.AddRange([0, 1, 2]);
        // The three weights belong to the three vertices in order, and there is one bind pose for
        // the one bone. With the identity as bind pose, moving the bone moves the vertices by
        // exactly the same amount.
        model.Skin = new()
        {
            Shape = mesh,
            Weights = [new(0), new(0), new(0)],
            BindPoses = [Matrix4x4.Identity],
        };

        var copier = figure.Add<CopyMeshBones>();
        copier.sourceSkinnedObject = model.SceneObject;
        copier.targetMeshObject = figure;
        // Source and target must be set before Make, which adds the SkinnedRenderer that the next
        // line looks up.
        copier.Make();
        var skinned = figure.Get<SkinnedRenderer>()!;
        // Checks that there is exactly one bone and moves it in the same statement; the Pass after
        // it lets the skin follow.
        Assert.Single(skinned.Bones).LocalPosition = new(0, 0, 5);
        Pass(0.02f);

        // The bone went 5 along Z, so (1, 0, 0) becomes (1, 0, 5). The shared mesh must keep its
        // old points, which shows that skinning writes into a mesh of its own.
        Assert.Equal([new(0, 0, 5), new(1, 0, 5), new(0, 1, 5)], skinned.Mesh!.Positions);
        Assert.Equal(Vector3.Zero, mesh.Positions[0]);
    }

    /// <summary>
    /// The data holds 'on' as true. That lets the first ActionHelper react, while the inverted one
    /// stays silent. A payload follows the event's name after a space, as in 'change False', which
    /// is raised by the switch on the other object when its value is turned from true to false.
    /// </summary>
    [Theory]
    [InlineData("<ActionHelper dataKey='on' eventKey='e' />", "Down, Up")]
    [InlineData("<ActionHelper dataKey='on' invert='true' eventKey='e' />", "")]
    [InlineData("<ScreenRockerInputHelper dataKey='on' size='100' eventKey='e' />", "Enter, Leave")]
    [InlineData("<TipsHelper dataKey='on' eventKey='e' />", "Close")]
    [InlineData("<TipsItemHelp localTitle='BTN_CLOSE' eventKey='e' />", "change {\"title\":\"Close\"}")]
    [InlineData("<SwitchItemHelper SwitchHelper='#switch' />", "change False")]
    public void APressOnAHelperRaises(string helper, string heard)
    {
        Open(
            $"<Object Name='node'><RectNode SizeDelta='100 50' /><Image />{helper}</Object><Object Id='switch'><SwitchHelper dataKey='on' eventKey='e' /></Object>",
            "{'on':true}"
        );
        Press(Middle("node"));
        Assert.Equal(heard, Heard());
    }

    /// <summary>
    /// The expected string is place, size and scale in that order, or 'hidden'. The window of 2560
    /// by 1200 is scaled by 1200 / 1080, so the canvas is 2304 by 1080 units. A picture of 20 by 10
    /// that fills the width is then 2304 by 1152. For ShowSize the window's ratio is about 2.13,
    /// below the 3 it is given, and the node ends up hidden.
    /// </summary>
    [Theory]
    [InlineData("<LocationSize min='1 0 0' max='2 0 0' />", "2 0, 100 50, x1")]
    [InlineData("<ScaleSize min='1 1 1' max='2 2 2' />", "0 0, 100 50, x2")]
    [InlineData("<ImageSize image='#node' />", "0 0, 2304 1152, x1")]
    [InlineData("<RawImageSize rawImage='#raw' />", "0 0, 2304 1152, x1")]
    [InlineData("<SafeSize />", "0 0, 100 50, x1")]
    [InlineData("<ShowSize showHelper='#node' maxWidthRatio='3' /><ShowHelper />", "hidden")]
    public void ALayoutRuleFitsItsNodeToTheWindow(string rule, string fitted)
    {
        var picture = new Picture(20, 10);
        Open(
            $"<Object Id='node' Name='node'><RectNode SizeDelta='100 50' /><Image />{rule}</Object><Object Id='raw'><RawImage /></Object>"
        );
        // One picture serves both image rules; its 2 to 1 shape is what they work from.
        Get<Image>().Sprite = Get<RawImage>().Texture = picture;
        // The rule is found through its base type NodeSize, so one line serves all rows. It has to
        // be in the list before the window changes, because the change is what applies it.
        Get<CanvasSize>().sizeList.Add(Get<NodeSize>());
        Display.SetSize(2560, 1200, fullScreen: false);
        Pass(0.04f);
        var node = Named("node");
        // ShowSize switches the node itself off, so its activity is asked first and the measures
        // are read only when it is on.
        var seen = node.Active ? $"{Place(node)}, {Look("size")}, x{node.LocalScale.X}" : "hidden";
        Assert.Equal(fitted, seen);
    }

    /// <summary>
    /// Puts four size rules to work on one change of window, and uses the same popup to check that
    /// Confirm and Cancel each raise their event.
    /// </summary>
    [Fact]
    public void ListsPopupsAndCamerasGetTheRoomThatTheWindowHas()
    {
        Open(
            """
            <Object Id='popup'><RectNode SizeDelta='100 100' />
              <ModalHelper dataKey='on' eventKey='e' Container='#panel' direction='Top' full='true' /><PopupSize popup='#popup' width='800' offset='20' />
              <Object Id='panel' Name='panel'><RectNode SizeDelta='10 10' /></Object>
            </Object>
            <Object Id='slots'><RectNode /><DragListHelper dataKey='rows' horizontal='true' isFull='true' item='#slot' /><DragListSize dragList='#slots' maxWidth='600' />
              <Object Id='slot' Active='false'><RectNode SizeDelta='10 10' /><DragItemHelper /></Object>
            </Object>
            <Object Id='grid'><RectNode /><GridGroup cellSize='100 80' /><ListHelper dataKey='rows' item='#cell' isGrid='true' vertical='true' isFill='true' /><ListSize list='#grid' width='450' />
              <Object Id='cell' Active='false'><RectNode SizeDelta='100 80' /><ListItemHelper /></Object>
            </Object>
            """,
            "{'on':true,'rows':[1,2]}"
        );
        var view = new SceneObject("camera").Add<ViewSize>();
        view.camera = view.SceneObject.Add<Camera>();
        // The camera's view is expected in SystemInput.view too, as this one is marked as the main
        // view.
        view.main = true;
        (view.min, view.max) = (30, 60);
        Get<CanvasSize>().sizeList.AddRange([Get<PopupSize>(), Get<DragListSize>(), Get<ListSize>(), view]);
        Display.SetSize(2560, 1200, fullScreen: false);
        Pass(0.04f);
        // The popup's 800 less its offset of 20 leaves 780 for the panel, and the drag list shares
        // its 600 between two rows.
        Assert.Equal((780, 300), (RectOf("panel").Width, Get<DragListHelper>().list[0].Size.X));
        // The wide window brings the view to the upper end of its range from 30 to 60.
        Assert.Equal((60, 60), (view.camera.FieldOfView, SystemInput.view));
        // A width of 450 holds four whole cells of 100; the 50 left over is spread among them,
        // which makes 112.5 each.
        Assert.Equal(450f / 4, Get<GridGroup>().cellSize.X);
        Get<ModalHelper>().Confirm();
        Get<ModalHelper>().Cancel();
        Assert.Equal("Confirm, Cancel", Heard());
    }

    /// <summary>
    /// One flag drives three helpers. Turning it on plays each, and turning it off has to undo the
    /// scale and the sound without sending the message again.
    /// </summary>
    [Fact]
    public void AFlagPlaysAnAnimationASoundAndAMethod()
    {
        Open(
            """
            <Object Name='slide'><AnimationSwitchHelper dataKey='on' /><SimpleAnimationHelper type='Scale' time='0.2' autoPlay='false' system='false' /></Object>
            <Object Id='sound'><SoundSource IsLooping='true' /><SoundSourceHelper dataKey='on' source='#sound' /></Object>
            <Object Id='confirmed'><ModalHelper eventKey='e' /></Object>
            <Object><MessageHelper dataKey='on' message='Confirm' item='#confirmed' /></Object>
            """
        );
        // The page was opened without data, so the clip and the end scale can be set before the
        // flag first arrives.
        Get<SoundSource>().Clip = new SoundClip("hum.wav", () => []);
        var slide = Get<SimpleAnimationHelper>();
        slide.end = new(3);
        Bind("{'on':true}");
        // The animation takes 0.2 seconds, so 0.3 is enough to see its end state.
        Pass(0.3f);
        Assert.Equal((3, true, "Confirm"), (Named("slide").LocalScale.X, Get<SoundSource>().IsPlaying, Heard()));
        Bind("{'on':false}");
        Pass(0.3f);
        // Heard gives only what has come in since it was last asked, so the empty string means
        // that turning the flag off sent nothing.
        Assert.Equal((0, false, ""), (Named("slide").LocalScale.X, Get<SoundSource>().IsPlaying, Heard()));
    }

    /// <summary>
    /// The camera hangs 20 above the ground and looks straight down, so points on the ground have
    /// simple places on the screen.
    /// </summary>
    [Fact]
    public void HelpersOfTheWorldFollowItsCamera()
    {
        Open(
            "<Object Name='over'><OverlayHelper offset='0 10 0' /></Object><Object><Text /><CursorHelper /></Object><Object Name='jumps'><ScreenLocationHelper offset='5 0' /></Object>"
        );
        var camera = new SceneObject("camera")
        {
            LocalPosition = new(0, 20, 0),
            LocalAngles = new(90, 0, 0),
        }.Add<Camera>();
        Get<CursorHelper>().text = Get<Text>();
        Get<OverlayHelper>().SetPosition(new(3, 0, 2));
        // Goes from a ground point to the screen and lets the helper find the way back: the text
        // must name X and Z of the point that was projected, (-4, 1).
        MoveTo(MathTools.ToUIVector2(camera.ToScreen(new(-4, 0, 1))));
        Get<ScreenLocationHelper>().SetData(true);
        Pass(0.04f);
        Assert.Equal("(-4, 1)", Texts());
        // The offset is added after the projection, in screen units, so it is added to the
        // projected point here and not to the place in the world.
        Assert.True(
            Vector3.Distance(camera.ToScreen(new(3, 0, 2)) + new Vector3(0, 10, 0), Named("over").Position) < 0.1f
        );
        Assert.Equal(SystemInput.cp.X + 5, Named("jumps").Position.X, 0.1f);
    }

    /// <summary>
    /// Covers a steady turn, a turn by dragging and a timed random turn, one after the other on one
    /// page.
    /// </summary>
    [Fact]
    public void ModelsTurnByThemselvesAndByTheMouse()
    {
        Open(
            "<Object Name='handle'><RectNode SizeDelta='400 400' /><Image /><ModelHandleHelper obj='#model' /></Object><Object Id='model' Name='model' /><Object Name='turns'><AutoRotateHelper dataKey='on' speedZ='90' /></Object><Object Name='die'><RandomRotateHelper dataKey='at' waitTime='0.5' eventKey='e' /></Object>",
            "{'on':true}"
        );
        Pass(1);
        // At 90 degrees a second the turn is near 90 after one second; the range leaves room for
        // the frames at either end.
        Assert.InRange(Named("turns").LocalAngles.Z, 85, 95);
        Hold(Middle("handle"));
        // The first move only starts the drag. The turn counts from there, so going from 10 to 40
        // left gives 30 degrees, one for each unit.
        MoveTo(Middle("handle") - new Vector2(10, 0));
        MoveTo(Middle("handle") - new Vector2(40, 0));
        LetGo();
        Assert.Equal(30, Named("model").Angles.Y, 0.1f);
        // The target is the next whole second of the stage clock, at most one second ahead. The
        // Pass of 2 seconds therefore goes beyond it and beyond the wait of 0.5.
        Bind($"{{'on':false,'at':{(int)Hexmarch.Engine.Stage.Clock.Time + 1}}}");
        Pass(2);
        Assert.Equal("Start, End", Heard());
    }

    /// <summary>
    /// The pointer is in place before the flag comes on, and the node must jump to it at once,
    /// without a Pass. Turning the flag off puts the node back where it stood.
    /// </summary>
    [Fact]
    public void ADraggedNodeFollowsThePointerAndReturns()
    {
        Open("<Object Name='node'><RectNode /><DragHelper dataKey='on' /></Object>");
        MoveTo(new(300, 200));
        Bind("{'on':true}");
        Assert.Equal(new(300, 200), Middle("node"));
        Bind("{'on':false}");
        Assert.Equal(Vector3.Zero, Named("node").LocalPosition);
    }

    /// <summary>
    /// Twenty notches are more than the zoom needs to reach its limit, so the scale must settle
    /// near 2 however often the wheel goes on turning.
    /// </summary>
    [Fact]
    public void AModelOfTheWorldIsZoomedWithinItsLimits()
    {
        Open("<box />");
        var item = new SceneObject("model").Add<ScreenHandleItemHelper>();
        item.SetData(true);
        for (var notch = 0; notch < 20; notch++)
        {
            // A notch is followed by its own short Pass, so the twenty are handled one by one.
            InputState.Scroll(1);
            Pass(0.02f);
        }
        Assert.Equal(2, item.SceneObject.LocalScale.X, 0.11f);
    }

    /// <summary>
    /// The markup gives the list only its key. The picture and the listener are objects of the test
    /// and are attached before the value is bound.
    /// </summary>
    [Fact]
    public void APictureIsChosenByItsKeyAndAListenerHearsTheValue()
    {
        Open(
            "<Object><Image /><SelectImageHelper dataKey='v'><list><Item key='x' /></list></SelectImageHelper></Object><Object><DataHelper dataKey='v' dataType='String' /></Object>"
        );
        var picture = Get<SelectImageHelper>().list[0].image = new Picture(2, 2);
        var listener = new Listener();
        Get<DataHelper>().notice = listener;
        Bind("{'v':'x'}");
        // The listener appends what it is told, so a plain 'x' also proves that it was told once.
        Assert.Equal((picture, "x"), (Get<Image>().Sprite, listener.Heard));
    }

    /// <summary>
    /// There are four corners but only two values. 0.5 of the radius 10 gives 5 and 1 gives 10; the
    /// corners without a value stay at the full radius. Only distances from the centre are
    /// compared, not directions.
    /// </summary>
    [Fact]
    public void ARadarHasACornerForEachAxis()
    {
        Open(
            "<Object><RectNode /><RadarHelper radius='10' count='4' /><RadarAgentHelper dataKey='v' /></Object>",
            "{'v':[0.5,1]}"
        );
        Assert.Equal([5, 10, 10, 10], Get<RadarHelper>().Points.Select(point => MathF.Round(point.Length())));
    }

    /// <summary>
    /// Turns the name of a look into a string that a table row can hold. Empty texts are dropped,
    /// so 't', 'u' and 'news' count only once a helper has filled them. The var pattern under
    /// 'colour' merely names the value and matches whatever it is. A turn is brought to a positive
    /// angle, -90 becoming 270. An unknown name throws, so a misspelt row fails.
    /// </summary>
    private string Look(string look)
    {
        var node = Named("node");
        return look switch
        {
            "texts" => string.Join('|', Texts().Split('|', StringSplitOptions.RemoveEmptyEntries)),
            "scale" => $"{Named("s").LocalScale.X:0.##}",
            "alpha" => $"{node.Get<Fade>()!.Alpha:0.##}",
            "colour" => node.Get<Image>()!.Colour is var colour
                ? $"{colour.R * 255} {colour.G * 255} {colour.B * 255}"
                : "",
            "place" => Place(node),
            "other place" => Place(Named("place")),
            "size" => $"{RectOf("node").Width} {RectOf("node").Height}",
            "turn" => $"{(node.LocalAngles.Z + 360) % 360:0}",
            _ => throw new ArgumentException(look),
        };
    }

    /// <summary>
    /// Leaves out Z, so a position of '3 4 0' reads '3 4'.
    /// </summary>
    private static string Place(SceneObject one) => $"{one.LocalPosition.X} {one.LocalPosition.Y}";

    /// <summary>
    /// Takes a value of any of the five kinds and appends it as text, so one string shows both the
    /// values and how often they came.
    /// </summary>
    private sealed class Listener : DataHelper.Notice
    {
        public string Heard { get; private set; } = "";

        public void SetData(string value) => Heard += value;

        public void SetData(int value) => Heard += value;

        public void SetData(bool value) => Heard += value;

        public void SetData(float value) => Heard += value;

        public void SetData(Json value) => Heard += value;
    }
}
