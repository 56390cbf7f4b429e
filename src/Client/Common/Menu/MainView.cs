namespace project.game.view;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using project.core.view;

/// <summary>
/// The document view of the main menu. It makes each dialog and page on first use and keeps it. The views only draw:
/// what the player does comes back through the callbacks that the menu's parts hand in. Each feature adds its own in its folder.
/// </summary>
public sealed partial class MainView : Component
{
    private readonly Dictionary<Type, Element> _views = [];

    private Element Root => SceneObject.Get<Document>()!.Root!;

    public void ShowInput(string title, string? initialValue, Action<string>? onConfirm) =>
        Ensure<InputDialog>().Show(title, initialValue, onConfirm);

    public void ShowSearch(Action<string>? onConfirm) => ShowInput(ViewTools.L("搜索地图"), "", onConfirm);

    public void ShowCodeInput(string? title, string? hint, Action<string>? onCode) =>
        Ensure<CodeInputDialog>().Show(title, hint, onCode);

    public void ShowAnnouncement(IReadOnlyList<AnnouncementData>? data) => Ensure<AnnouncementBar>().Show(data);

    public void HideAnnouncement() => Existing<AnnouncementBar>()?.Hide();

    public void ResumeAnnouncement() => Existing<AnnouncementBar>()?.Resume();

    public void SetAnnouncementToPageMode() =>
        Existing<AnnouncementBar>()?.SetDisplayMode(AnnouncementBar.DisplayMode.Page);

    public void SetAnnouncementToDefaultMode() =>
        Existing<AnnouncementBar>()?.SetDisplayMode(AnnouncementBar.DisplayMode.Default);

    /// <summary>Closes every page and dialog. An open question gets no answer; a decision waits for it.</summary>
    public void CloseAll()
    {
        ConfirmDialog.Withdraw();
        foreach (var dialog in Root.FindAll<DialogView>().Where(dialog => dialog.IsDisplayed))
        {
            if (dialog is not (ConfirmDialog or DecisionDialog))
                dialog.Hide();
        }
        foreach (var page in Root.FindAll<PageView>().Where(page => page.IsDisplayed))
            page.Hide();
    }

    /// <summary>The one view of this class, made now if there is none yet.</summary>
    private T Ensure<T>()
        where T : Element, new()
    {
        if (Existing<T>() is { } known)
            return known;
        var view = Root.Append(new T());
        _views[typeof(T)] = view;
        return view;
    }

    private T? Existing<T>()
        where T : Element => (T?)_views.GetValueOrDefault(typeof(T));
}
