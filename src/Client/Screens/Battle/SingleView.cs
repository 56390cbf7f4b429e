/*
 * Creates the settings dialog under the scene's document root on the first request, then shows
 * that same instance again with the settings and callbacks of the latest call.
 */
namespace project.game.view;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using project.core.view;

/// <summary>The view of the battle and replay scenes: it owns their dialogs.</summary>
public sealed class SingleView : Component
{
    private SettingDialog? _settingDialog;

    private Element Root => SceneObject.Get<Document>()!.Root!;

    public void ShowSettingDialog(
        IEnumerable<SettingItem> settings,
        Action<string, bool>? onBoolChanged,
        Action<string, string>? onStringChanged,
        Action? onClose
    ) => (_settingDialog ??= Root.Append(new SettingDialog())).Show(settings, onBoolChanged, onStringChanged, onClose);
}
