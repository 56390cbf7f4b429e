namespace Hexmarch.Engine.Documents;

/// <summary>
/// A value of a view model that elements follow: <c>public Observable&lt;string&gt; Title { get; } = new("");</c>.
/// Setting the same value again raises no change.
/// </summary>
public sealed class Observable<T>(T value) : IObservableValue
{
    private T _value = value;

    public event Action? Changed;

    public T Value
    {
        get => _value;
        set
        {
            if (EqualityComparer<T>.Default.Equals(_value, value))
                return;
            _value = value;
            Changed?.Invoke();
        }
    }

    object? IObservableValue.Value => _value;
}

internal interface IObservableValue
{
    object? Value { get; }
    event Action? Changed;
}

/// <summary>
/// An action of a view model that buttons run. Code that changes the result of its can-run test must raise the change.
/// </summary>
public sealed class Command(Action execute, Func<bool>? canExecute = null)
{
    public event Action? CanExecuteChanged;

    public bool CanExecute => canExecute?.Invoke() != false;

    public void Execute()
    {
        if (CanExecute)
            execute();
    }

    public void RaiseCanExecuteChanged() => CanExecuteChanged?.Invoke();
}

/// <summary>An element that shows something of a view model, found by a path that its document's file names.</summary>
public interface IBindable
{
    void SetBindingContext(object context, ObjectProvider objectProvider);
    void ResetBindingContext(ObjectProvider objectProvider);
}

public static class Binding
{
    /// <summary>Gives the view model to every bindable element inside.</summary>
    public static void Bind(this Element root, object context, ObjectProvider objectProvider)
    {
        foreach (var element in root.FindAll<IBindable>())
            element.SetBindingContext(context, objectProvider);
    }

    public static void Unbind(this Element root, ObjectProvider objectProvider)
    {
        foreach (var element in root.FindAll<IBindable>())
            element.ResetBindingContext(objectProvider);
    }
}
