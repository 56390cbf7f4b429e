/*
 * Two single-line inputs over the text that TextInput keeps in Written: one gives it out as it is,
 * the other as a whole number. Setting Value sends a change event when the value differs, while
 * SetValueWithoutNotify only writes. WhenWritten sends the same kind of event from the text before
 * and after an edit.
 */
namespace Hexmarch.Engine.Documents;

using System.Globalization;

/// <summary>A single-line text field; every change raises <c>Changed&lt;string&gt;</c>.</summary>
public class TextField : TextInput, IBindable
{
    private Bound<string>? _boundValue;

    /// <summary>Path of the view model's text that is shown. What the player writes is not written back.</summary>
    public string BindingValuePath { get; set; } = "";

    public string Value
    {
        get => Written;
        set
        {
            var before = Written;
            Written = value;
            if (before != value)
                Send(new Changed<string>(before, value));
        }
    }

    public void SetValueWithoutNotify(string value) => Written = value;

    /// <summary>
    /// Writes the text directly instead of through Value, whose setter would send a change event
    /// for an update that came from the view model.
    /// </summary>
    public void SetBindingContext(object context, ObjectProvider objectProvider) =>
        _boundValue = objectProvider.Follow<string>(context, BindingValuePath, value => Written = value ?? "");

    public void ResetBindingContext(ObjectProvider objectProvider) => objectProvider.Return(ref _boundValue);

    protected override void WhenWritten(string before) => Send(new Changed<string>(before, Written));

    protected internal override void Read(ElementAttributes attributes)
    {
        base.Read(attributes);
        Written = attributes.Text("value");
        BindingValuePath = attributes.Text("binding-value-path");
    }
}

/// <summary>A whole number that the player writes; what is no number yet, such as "-", counts as 0.</summary>
public class IntegerField : TextInput
{
    public IntegerField() => SetValueWithoutNotify(0);

    public int Value
    {
        get => Number(Written);
        set
        {
            var before = Value;
            // Written even when the number stays the same, so a lone "-" turns into "0" without an
            // event.
            SetValueWithoutNotify(value);
            if (before != value)
                Send(new Changed<int>(before, value));
        }
    }

    public void SetValueWithoutNotify(int value) => Written = value.ToString(CultureInfo.InvariantCulture);

    /// <summary>
    /// An empty text and "-" pass because a number may begin that way. Anything else must fit an
    /// int: 2147483647 is accepted, 2147483648 is refused, and so are spaces.
    /// </summary>
    protected override bool Accepts(string text) =>
        text is "" or "-" || int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out _);

    protected override void WhenWritten(string before)
    {
        // Compares numbers, not texts: going from "" to "-" stays at 0 and sends nothing, while
        // "-" to "-5" sends a change from 0 to -5.
        if (Number(before) != Value)
            Send(new Changed<int>(Number(before), Value));
    }

    private static int Number(string text) =>
        int.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : 0;

    protected internal override void Read(ElementAttributes attributes)
    {
        base.Read(attributes);
        SetValueWithoutNotify(attributes.Value("value", 0));
    }
}
