namespace project.core.view;

using Kiv;

// While any dialog is counted as open, the scene under the interface gets no input.
public sealed partial class ViewRoot
{
    private static int _dialogCount;

    /// <summary>
    /// Changes whenever the count is reset. A count that was taken before a reset must not be given back.
    /// </summary>
    internal static int DialogCountResets { get; private set; }

    public static void OpenDialog() => SetDialogCount(_dialogCount + 1);

    public static void CloseDialog() => SetDialogCount(Math.Max(0, _dialogCount - 1));

    public static void CloseAllDialogs()
    {
        DialogCountResets++;
        SetDialogCount(0);
    }

    private static void SetDialogCount(int count)
    {
        _dialogCount = count;
        SystemInput.dialogOpen = count > 0;
    }
}
