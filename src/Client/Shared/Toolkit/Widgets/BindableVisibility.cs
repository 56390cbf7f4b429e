namespace project.core.view.elements;

using Hexmarch.Engine.Documents;

/// <summary>A container that is shown while a flag of the view model is true.</summary>
public sealed class BindableVisibility : Element, IBindable
{
    private Bound<bool>? _visibleProperty;

    public string BindingVisiblePath { get; set; } = "";

    /// <summary>While hidden, it keeps its room and lets clicks through.</summary>
    public bool KeepLayout { get; set; }

    public void SetBindingContext(object context, ObjectProvider objectProvider) =>
        _visibleProperty = objectProvider.Follow<bool>(context, BindingVisiblePath, Apply);

    public void ResetBindingContext(ObjectProvider objectProvider) => objectProvider.Return(ref _visibleProperty);

    protected override void Read(ElementAttributes attributes)
    {
        base.Read(attributes);
        BindingVisiblePath = attributes.Text("binding-visible-path");
        KeepLayout = attributes.Value("keep-layout", false);
    }

    private void Apply(bool visible)
    {
        if (KeepLayout)
            Style.Visibility = visible ? Visibility.Visible : Visibility.Hidden;
        else
            IsDisplayed = visible;
    }
}
