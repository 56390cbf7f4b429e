namespace Hexmarch.Engine.Documents;

/// <summary>Something to click on, with a text of its own or with elements inside.</summary>
public class Button : Label
{
    public Button() { }

    public Button(string text, Action? clicked = null)
        : base(text)
    {
        if (clicked is not null)
            OnClick(clicked);
    }

    /// <summary>
    /// Path of the view model's command that a click runs. While it cannot run, the button is disabled.
    /// </summary>
    public string BindingCommandPath { get; set; } = "";
    private Command? _command;

    public override void SetBindingContext(object context, ObjectProvider objectProvider)
    {
        base.SetBindingContext(context, objectProvider);
        if (objectProvider.Find<Command>(context, BindingCommandPath) is not { } command)
            return;
        _command = command;
        _command.CanExecuteChanged += FollowCommand;
        On<Click>(Run);
        FollowCommand();
    }

    public override void ResetBindingContext(ObjectProvider objectProvider)
    {
        base.ResetBindingContext(objectProvider);
        if (_command is null)
            return;
        _command.CanExecuteChanged -= FollowCommand;
        _command = null;
        Off<Click>(Run);
    }

    private void FollowCommand() => IsEnabled = _command!.CanExecute;

    private void Run(Click click) => _command!.Execute();

    protected internal override void Read(ElementAttributes attributes)
    {
        base.Read(attributes);
        BindingCommandPath = attributes.Text("binding-command-path");
    }

    // Without a text it is as large as what is inside it.
    protected internal override bool HasContent => Text != "";
}
