namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>A drop-down whose value is the index of the chosen option.</summary>
public class DropdownHelper : ControlHelper
{
    /// <summary>The options are keys of the program's texts.</summary>
    public bool local;

    /// <summary>The options are keys of the content's texts.</summary>
    public bool online;

    /// <summary>The node's own when it is not set.</summary>
    public DropDown? dropdown;

    /// <summary>The array of options.</summary>
    public SelectKey select = SelectKey.None;

    /// <summary>Where the text is in an option that is an object.</summary>
    public SelectKey textKey = SelectKey.None;

    /// <summary>The options, when there is no array of them.</summary>
    public List<string> options = [];

    public override BindDataType bindDataType => BindDataType.Int;

    private DropDown Control => dropdown ??= SceneObject.GetOrAdd<DropDown>();

    public string GetText(string option) => NodeTexts.Translate(option, local, online);

    public override void BindData(int value) => Control.Value = value;

    protected override void SetUpControl(Json json)
    {
        if (!select.IsEmpty())
            Control.Options = [.. Pick(select, json).Select(option => GetText(textKey.Get(option).Text))];
        else if (options.Count > 0)
            Control.Options = options.ConvertAll(GetText);
    }

    protected override void WhenStarted() => Control.Changed += Report;

    private void Report(int option)
    {
        if (Reports)
            Change(option);
    }
}
