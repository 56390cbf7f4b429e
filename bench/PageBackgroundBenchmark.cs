using BenchmarkDotNet.Attributes;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using project.core.view;
using project.core.view.elements;

/// <summary>
/// What does the moving background add to a frame of a full page? It needs a screen. In the tiny window there are next
/// to no pixels to fill, so the difference there is what the processor pays beside a real GPU.
/// </summary>
public class PageBackgroundBenchmark
{
    [Params(64, 1280, 1920)]
    public int WindowWidth { get; set; }

    [GlobalSetup(Target = nameof(PlainBackground))]
    public void OpenPlain() => OpenPage();

    [GlobalSetup(Target = nameof(MovingBackground))]
    public void OpenMoving() => OpenPage().Play();

    [GlobalCleanup]
    public void Close()
    {
        Stage.End();
        GameWindow.Close();
    }

    [Benchmark(Baseline = true)]
    public void PlainBackground() => GameWindow.Turn(Stage.Step, 1 / 60f);

    [Benchmark]
    public void MovingBackground() => GameWindow.Turn(Stage.Step, 1 / 60f);

    private ShaderBG OpenPage()
    {
        if (!GameWindow.Open("Page background", WindowWidth, WindowWidth * 9 / 16))
            throw new InvalidOperationException("this benchmark needs a screen: run it under xvfb-run");
        Stage.Begin();
        GameWindow.ShowStage();
        Resources.AddFolder(Machine.ContentFolder);
        var settings = new SceneObject("panel").Add<PanelSettings>();
        settings.Scale = WindowWidth / 1920f;
        settings.Panel.Root.AddStyleSheet(Resources.Load<StyleSheet>("toolkit")!);

        var page = settings.Panel.Root.Append("page-panel");
        var background = page.Append(new ShaderBG(ShaderBG.DefaultMaterial));
        page.Add(new PageHeader("Tasks", onBack: null));
        for (var i = 1; i <= 8; i++)
        {
            var row = page.Append(new Element { Style = { Margin = 12 } }, "card list-item");
            row.Add(new GameLabel($"Task {i}"));
            row.Append(new ActionButton("Claim"), "btn-confirm");
        }
        return background;
    }
}
