namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>A node tree from a template's text on a canvas of 1920 x 1080, bound to a page, without a window.</summary>
public abstract class NodeTest : ShellTest
{
    private const float FrameTime = 0.02f;

    private readonly List<string> _heard = [];

    protected NodeTest()
    {
        Display.SetSize(1920, 1080, fullScreen: false);
        InputState.LetGo();
        Stage.At(FrameStep.Input, Controls.Step, order: -100);
        // The content's texts lie in this bundle, which only the first test of a process loads by itself.
        Frames.RunToEnd(Resource.LoadBundle("OnlineData", "", (_, _) => { }));
        Localization.Instance.Refresh("English");
    }

    protected BasePage Page { get; } = new();
    protected SceneObject Root { get; private set; } = null!;

    public override void Dispose()
    {
        Localization.Instance.Refresh("中文");
        base.Dispose();
    }

    /// <summary>Opens these objects or widgets. Everything that they raise under the event key "e" is heard.</summary>
    protected void Open(string content, string state = "{}")
    {
        Root = Templates.Read("test.xml", $"<screen>{content}</screen>").Clone();
        Listen("e");
        Page.state = Parse(state);
        Page.BindNode(Root.Get<NodeHelper>()!);
        Pass(FrameTime * 2);
    }

    /// <summary>Changes members of the state and lets the page show it.</summary>
    protected void Bind(string members)
    {
        foreach (var (key, value) in Parse(members).Members)
            Page.state[key] = value;
        Page.RefreshUI();
        Pass(FrameTime);
    }

    protected void Pass(float seconds)
    {
        for (var frame = 0; frame < MathF.Round(seconds / FrameTime); frame++)
        {
            Page.Update();
            Stage.Step(FrameTime);
        }
    }

    /// <summary>What the page has heard since the last question, without the Drag of every frame.</summary>
    protected string Heard()
    {
        var heard = string.Join(", ", _heard.Where(action => !action.StartsWith("Drag")));
        _heard.Clear();
        return heard;
    }

    protected SceneObject Named(string name) => All(Root).First(one => one.Name == name);

    protected T Get<T>()
        where T : class => Root.Find<T>()!;

    protected RectNode RectOf(string name) => Named(name).Get<RectNode>()!;

    protected Vector2 Middle(string name) => RectOf(name).WorldPoint(new(0.5f));

    /// <summary>The texts that are shown, in their order.</summary>
    protected string Texts() =>
        string.Join("|", Root.FindAll<Text>().Where(text => text.IsShown).Select(text => text.Content));

    protected void Press(Vector2 pixel, float seconds = FrameTime * 2)
    {
        Hold(pixel);
        Pass(seconds - FrameTime);
        LetGo();
    }

    protected void Hold(Vector2 pixel)
    {
        InputState.Move(pixel);
        InputState.Press(MouseButton.Left);
        Pass(FrameTime);
    }

    protected void MoveTo(Vector2 pixel)
    {
        InputState.Move(pixel);
        Pass(FrameTime);
    }

    protected void LetGo()
    {
        InputState.Release(MouseButton.Left);
        Pass(FrameTime);
    }

    /// <summary>JSON with single quotes, which are easier to write in a test.</summary>
    protected static Json Parse(string json) => Json.Parse(json.Replace('\'', '"'));

    private static IEnumerable<SceneObject> All(SceneObject one) => one.Children.SelectMany(All).Prepend(one);

    private void Listen(string key)
    {
        Page.OnClick(key, () => _heard.Add("click"));
        Page.OnClick(key, (int index) => _heard.Add($"click #{index}"));
        Page.OnClick(key, (string data) => _heard.Add($"click {data}"));
        Page.OnClick(key, (string name, string data) => _heard.Add($"click {name} {data}"));
        Page.OnClick(key, (Json row) => _heard.Add($"click {row}"));
        Page.OnChange(key, (string value) => _heard.Add($"change '{value}'"));
        Page.OnChange(key, (int value) => _heard.Add($"change {value}"));
        Page.OnChange(key, (bool value) => _heard.Add($"change {value}"));
        Page.OnChange(key, (Json value) => _heard.Add($"change {value}"));
        Page.OnChange(key, (string name, bool value) => _heard.Add($"change {name} {value}"));
        Page.OnChange(key, (int index, int value) => _heard.Add($"change #{index} {value}"));
        foreach (var uiEvent in Enum.GetValues<UIEvent>())
        {
            Page.OnEvent(key, uiEvent, () => _heard.Add($"{uiEvent}"));
            Page.OnEvent(key, uiEvent, (int index) => _heard.Add($"{uiEvent} #{index}"));
            Page.OnEvent(key, uiEvent, (string name) => _heard.Add($"{uiEvent} {name}"));
        }
    }
}
