namespace project.core.view;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;

/// <summary>
/// The view of the login scene. The login page asks it for the change log and for the entry of a player code.
/// </summary>
public sealed class LoginView : Component
{
    private ChangelogDialog? _changelogDialog;
    private CodeInputDialog? _codeInputDialog;

    private Element Root => SceneObject.Get<Document>()!.Root!;

    public void ShowChangelog() => EnsureChangelogDialog().Show();

    /// <summary>Shows the newest version's notes, once after each update.</summary>
    public void ShowLatestChangelog() => EnsureChangelogDialog().ShowLatest();

    public void ShowLoginCode(Action<string>? onCode) =>
        EnsureCodeInputDialog()
            .Show(ViewTools.L("登陆码登陆"), ViewTools.L("请输入6位登陆码"), onCode, isPlayerCode: true);

    public void HideLoginCode() => _codeInputDialog?.Hide();

    private ChangelogDialog EnsureChangelogDialog() => _changelogDialog ??= Root.Append(new ChangelogDialog());

    private CodeInputDialog EnsureCodeInputDialog() => _codeInputDialog ??= Root.Append(new CodeInputDialog());
}
