namespace Hexmarch.Documents;

/// <summary>Something to click on, with a text of its own or with elements inside.</summary>
public class Button : Label
{
    public Button() { }
    public Button(string text, Action? clicked = null) : base(text)
    {
        if (clicked is not null) OnClick(clicked);
    }

    // Without a text it is as large as what is inside it.
    protected internal override bool HasContent => Text != "";
}
