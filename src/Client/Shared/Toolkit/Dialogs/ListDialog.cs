namespace project.core.view;

using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>
/// A dialog in which the player picks one row of a list and confirms it. Each row stands for a number.
/// </summary>
public abstract class ListDialog : DialogView
{
    private readonly DialogVM _vm;
    private Action<int>? _onConfirm;
    private int? _current;
    private int? _picked;

    protected ListDialog(string templateName)
    {
        _vm = new DialogVM(Hide, OnConfirm);
        LoadTemplate(templateName, _vm);
        ListContainer = Part<ScrollView>("list-container");
        ViewRoot.EnableDragScroll(ListContainer);
    }

    protected ScrollView ListContainer { get; }

    public override void Hide()
    {
        _onConfirm = null;
        base.Hide();
    }

    /// <summary>Empties the list and forgets the pick of the last opening.</summary>
    /// <param name="current">the number that is in use already: picking it cannot be confirmed</param>
    protected void Begin(Action<int>? onConfirm, int? current = null)
    {
        _onConfirm = onConfirm;
        _current = current;
        ListContainer.Clear();
        ListContainer.Offset = default;
        Pick(null);
    }

    protected Element AddRow(int number, string classes, bool canBePicked = true)
    {
        var row = ListContainer.Append(new Element { UserData = number }, $"{classes} list-item");
        if (canBePicked)
            row.OnClick(SoundType.Switch, () => Pick(number));
        return row;
    }

    protected void RemoveRow(Element row)
    {
        row.Remove();
        if (row.UserData as int? == _picked)
            Pick(null);
    }

    protected void Pick(int? number)
    {
        _picked = number;
        foreach (var row in ListContainer.Children)
            row.SetClass("list-item--selected", row.UserData as int? == number);
        _vm.SetConfirmEnabled(number is not null && number != _current);
    }

    private void OnConfirm()
    {
        var onConfirm = _onConfirm;
        Hide();
        onConfirm?.Invoke(_picked!.Value);
    }
}
