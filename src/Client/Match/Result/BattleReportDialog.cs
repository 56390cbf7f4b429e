namespace project.game.view;

using Hexmarch;
using project.core.view;
using project.game.page;

/// <summary>Who played a recorded battle, and who won it.</summary>
public sealed class BattleReportDialog : DialogView
{
    public const string TemplateName = "BattleReportDialog";

    public BattleReportDialog() => LoadTemplate(TemplateName, new DialogVM(onClose: Hide, onConfirm: Hide));

    /// <param name="data">a record's description, with the settlement's "playerList"</param>
    public void Show(Json data)
    {
        var body = Part("body");
        body.Clear();
        body.Add(BattleOverlay.Summary(data, BattleCards.CreateDefaultCard));
        ShowDialog();
    }
}
