namespace Kiv;

using System.Globalization;
using Game;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Shows the progress through a span of time, which an object gives by its start, length and end.</summary>
public class TimeHelper : NodeHelper
{
    private bool _isRunning;
    private float _start;
    private float _count;
    private float _end;

    public BindDataType dataType = BindDataType.Object;

    /// <summary>Times are milliseconds of the match instead of the engine's seconds.</summary>
    public bool gameTime;
    public string startKey = "start";
    public string endKey = "end";
    public string countKey = "count";

    /// <summary>Dimmed until the end, as <see cref="imageHelper"/> is.</summary>
    public TextHelper? textHelper;
    public ImageHelper? imageHelper;
    public Text? timeText;
    public Image? fillImage;

    public override BindDataType bindDataType => dataType;
    public override IEnumerable<NodeAction> Actions => [UIEvent.End];

    public override void BindData(Json obj)
    {
        if (obj[endKey].Float == _end)
            return;
        _end = obj[endKey].Float;
        _start = obj[startKey].Float;
        _count = obj[countKey].Float;
        _isRunning = true;
        Refresh();
    }

    public void Refresh()
    {
        var now = gameTime ? Global.gameTime : Stage.Clock.Time;
        var progress = _count > 0 ? (now - _start) / _count : 1;
        var isOver = progress > 1 || _count <= 0;
        textHelper?.SetData(isOver);
        imageHelper?.SetData(isOver);
        fillImage?.FillAmount = progress;
        timeText?.Content = progress.ToString("0.00", CultureInfo.InvariantCulture);
        if (!isOver)
            return;
        _isRunning = false;
        Emit(UIEvent.End);
    }

    protected override void EachFrame()
    {
        if (_isRunning)
            Refresh();
    }
}
