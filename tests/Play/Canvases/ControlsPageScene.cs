namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>
/// Every canvas control: a grid of cards, a scrolling list, buttons, a slider, a toggle, a text field and a drop-down.
/// </summary>
public class ControlsPageScene : CanvasScene
{
    private static readonly string[] Icons =
    [
        "castle",
        "battle",
        "map",
        "catapult",
        "archer",
        "shield",
        "fire",
        "crown",
    ];

    private readonly List<string> _seen = [];
    private SceneObject _grid = null!;
    private SceneObject _list = null!;
    private Button _button = null!;
    private Slider _slider = null!;
    private Toggle _toggle = null!;
    private InputField _field = null!;
    private DropDown _choice = null!;

    /// <summary>Records its pointer events.</summary>
    private sealed class Ear : Component, IPointerDown, IPointerUp, IPointerClick, IPointerLeave
    {
        public List<string> tells = [];

        public void OnPointerDown(PointerInfo pointer) => tells.Add($"{SceneObject.Name} down");

        public void OnPointerUp(PointerInfo pointer) => tells.Add($"{SceneObject.Name} up");

        public void OnPointerClick(PointerInfo pointer) => tells.Add($"{SceneObject.Name} click");

        public void OnPointerLeave(PointerInfo pointer) => tells.Add($"{SceneObject.Name} exit");
    }

    private void Listen(SceneObject one) => one.Add<Ear>().tells = _seen;

    protected override void Build()
    {
        base.Build();
        _seen.Clear();
        var root = Canvas.SceneObject;
        Box(root, "table", new(4000), default, Colour.FromBytes(0xf3, 0xe6, 0xcf));
        Box(root, "left", new(560, 760), new(-420, 0), Paper, 28);
        Box(root, "middle", new(420, 760), new(100, 0), Paper, 28);
        Box(root, "right", new(420, 760), new(550, 0), Paper, 28);

        _grid = Node(root, "grid", new(500, 300), new(-420, 170));
        var grid = _grid.Add<GridGroup>();
        grid.cellSize = new(100);
        grid.spacing = new(20);
        foreach (var icon in Icons)
        {
            var card = Box(_grid, icon, new(10), default, Colour.FromBytes(0xf6, 0xea, 0xd6), 18);
            Listen(card.SceneObject);
            var picture = Node(card.SceneObject, "picture", new(64)).Add<Image>();
            picture.Sprite = Resources.Load<Texture>($"icons/Interface/{icon}");
            picture.Colour = Gold;
        }

        _list = Box(root, "list", new(380, 700), new(100, 0), Colour.Clear, 0).SceneObject;
        var content = Node(_list, "content", new(380, 20 * 90 - 10)).Get<RectNode>()!;
        content.AnchorMin = new(0.5f, 1);
        content.AnchorMax = new(0.5f, 1);
        content.Pivot = new(0.5f, 1);
        content.AnchoredPosition = default;
        content.SceneObject.Add<ColumnGroup>().spacing = 10;
        for (var i = 1; i <= 20; i++)
        {
            var row = Box(
                content.SceneObject,
                $"row{i}",
                new(380, 80),
                default,
                Colour.FromBytes(0xf6, 0xea, 0xd6),
                16
            );
            Label(row.SceneObject, $"第 {i} 关", new(300, 60), default, 28, Ink);
            Listen(row.SceneObject);
        }
        _list.Add<ScrollArea>().content = content;

        _button = Box(root, "button", new(300, 76), new(550, 290), Gold, 38).SceneObject.Add<Button>();
        _button.clicked.Add(() => _seen.Add("clicked"));
        Label(_button.SceneObject, "开始战斗", new(260, 60), default, 30, Ink).Bold = true;
        BuildSlider(root);
        BuildToggle(root);
        var frame = Box(root, "frame", new(340, 72), new(550, -10), Colour.White, 16);
        frame.Border = 2;
        frame.BorderColour = Line;
        _field = Node(root, "field", new(300, 60), new(550, -10)).Add<InputField>();
        _field.Colour = Ink;
        BuildChoice(root);
    }

    private void BuildSlider(SceneObject root)
    {
        var rail = Box(root, "slider", new(320, 16), new(550, 190), Line, 8);
        _slider = rail.SceneObject.Add<Slider>();
        var fill = Box(rail.SceneObject, "fill", default, default, Gold, 8);
        fill.Rect.AnchorMin = Vector2.Zero;
        fill.Rect.AnchorMax = Vector2.One;
        fill.Rect.SizeDelta = default;
        var handle = Box(rail.SceneObject, "handle", new(40), default, Colour.White, 20);
        handle.Border = 4;
        handle.BorderColour = Gold;
        _slider.fill = fill.Rect;
        _slider.handle = handle.Rect;
        _slider.wholeNumbers = true;
        _slider.Max = 100;
        _slider.Value = 30;
        _slider.Changed += value => _seen.Add($"slider {value}");
    }

    private void BuildToggle(SceneObject root)
    {
        var box = Box(root, "toggle", new(52), new(410, 90), Colour.White, 12);
        box.Border = 3;
        box.BorderColour = Line;
        _toggle = box.SceneObject.Add<Toggle>();
        _toggle.mark = Box(box.SceneObject, "mark", new(28), default, Gold, 6).SceneObject;
        _toggle.Changed += on => _seen.Add($"toggle {on}");
        Label(root, "显示道路", new(220, 50), new(570, 90), 28, Ink).Align = Engine.Painting.TextAlign.Left;
    }

    private void BuildChoice(SceneObject root)
    {
        var box = Box(root, "choice", new(340, 72), new(550, -110), Colour.FromBytes(0xf6, 0xea, 0xd6), 16);
        _choice = box.SceneObject.Add<DropDown>();
        _choice.label = Label(box.SceneObject, "", new(300, 60), default, 28, Ink);
        var list = Box(box.SceneObject, "options", new(340, 3 * 64 + 16), new(0, -150), Colour.White, 16);
        list.Border = 2;
        list.BorderColour = Line;
        list.SceneObject.Add<ColumnGroup>().padding = new() { left = 8, top = 8 };
        var row = Box(
            list.SceneObject,
            "row",
            new(324, 64),
            default,
            Colour.FromBytes(0xff, 0xfa, 0xf0),
            12
        ).SceneObject;
        row.Add<Button>();
        Label(row, "", new(300, 60), default, 26, Ink);
        row.Active = list.SceneObject.Active = false;
        _choice.list = list.Rect;
        _choice.row = row;
        _choice.Options = ["简单", "普通", "困难"];
        _choice.Changed += value => _seen.Add($"choice {value}");
    }

    private string[] Told()
    {
        string[] told = [.. _seen];
        _seen.Clear();
        return told;
    }

    [Fact]
    public void EverythingAnswersToTheHand()
    {
        Open(1920, 1080);
        Assert.Equal(4, _grid.Get<GridGroup>()!.Columns);
        Assert.Equal(Middle(_grid.Children[0]) + new Vector2(120, -120), Middle(_grid.Children[5]));
        Screenshot("rest");

        Click(Middle(_button.SceneObject));
        Assert.Equal(["clicked"], Told());
        Drag(Middle(_button.SceneObject), Middle(_button.SceneObject) + new Vector2(0, 90)); // let go beside it
        Assert.Empty(Told());

        var card = _grid.Children[2];
        Click(Middle(card.Children[0])); // on the picture, which does not listen itself
        MoveTo(Vector2.Zero);
        Assert.Equal(["map down", "map up", "map click", "map exit"], Told());

        var row = _list.Find<ColumnGroup>()!.SceneObject.Children[2];
        var home = Middle(row);
        Drag(home, home + new Vector2(250, 200), beforeRelease: () => Assert.Equal(["row3 down", "row3 exit"], Told()));
        Assert.Equal("row3 up", Told()[0]); // outside the list, and no click
        Assert.Equal(200, Middle(row).Y - home.Y, 60f); // the list went along, and still runs on
        Run(2);
        var area = _list.Get<ScrollArea>()!;
        area.Offset = new(0, 100);
        Drag(Middle(_list), Middle(_list) - new Vector2(0, 300), beforeRelease: () => Assert.True(area.Place.Y > 1));
        Run(1);
        Assert.Equal(home.Y, Middle(row).Y, 0.01f); // pulled beyond its end it springs back
        Told();

        Drag(Middle(_slider.handle!.SceneObject), Middle(_slider.SceneObject) + new Vector2(80, 30));
        Assert.Equal((75, "slider 75"), (_slider.Value, Told()[^1]));
        _slider.Value = 200;
        _slider.Value = 100;
        Assert.Equal(["slider 100"], Told());
        Click(Middle(_toggle.SceneObject));
        _toggle.IsOn = true;
        Assert.Equal(["toggle True"], Told());

        Click(Middle(_field.SceneObject));
        Type("第三军团");
        Press(Key.Backspace);
        Assert.Equal("第三军", _field.Text);
        Click(Middle(_choice.SceneObject));
        Screenshot("open");
        Click(Middle(_choice.list!.SceneObject.Children[3]));
        Assert.Equal(["choice 2"], Told());
        Assert.Equal(("困难", false), (_choice.label!.Content, _choice.IsOpen));
        Type("x"); // nobody listens any more
        Assert.Equal("第三军", _field.Text);
        Screenshot("worked");
    }
}
