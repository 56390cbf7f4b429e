namespace project.core.view;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>The choice of the title that the player wears. Titles that are not owned are listed, but locked.</summary>
public sealed class TitleDialog() : ListDialog(TemplateName)
{
    public const string TemplateName = "TitleDialog";

    private const int NoTitle = 0;

    /// <summary>Opens the one title dialog of the topmost document.</summary>
    public static void ShowTitle(Json ownedList, int currentTitleId, Action<int>? onConfirm)
    {
        if (GetActiveRoot() is { } root)
        {
            var dialog = root.Find<TitleDialog>() ?? root.Append(new TitleDialog());
            dialog.Show(ownedList, currentTitleId, onConfirm);
        }
    }

    /// <summary>Empty for no title, and for an unknown one.</summary>
    public static string GetTitleName(int titleId) =>
        titleId == NoTitle ? "" : Define.GetRefererData(TitleData.type, $"{titleId}")["name"].Text;

    /// <param name="ownedList">the ids of the player's titles</param>
    /// <param name="onConfirm">gets the id of another title than the one worn; 0 is no title</param>
    public void Show(Json ownedList, int currentTitleId, Action<int>? onConfirm)
    {
        Begin(onConfirm, current: currentTitleId);
        var owned = ownedList.Select(id => id.Int).Append(NoTitle).ToHashSet();
        AddTitleItem(NoTitle, "", "TAG_NO_TITLE", howToEarn: "");
        foreach (var title in Define.LoadData(TitleData.type, TitleData.fields))
        {
            if (title["show"].Flag && title["id"].Int != NoTitle)
                AddTitleItem(title["id"].Int, title["key"].Text, title["name"].Text, title["desc"].Text);
        }
        Pick(currentTitleId);
        ShowDialog();

        void AddTitleItem(int id, string key, string name, string howToEarn)
        {
            var isOwned = owned.Contains(id);
            var row = AddRow(id, "title-item", canBePicked: isOwned);
            row.SetClass("list-item--locked", !isOwned);
            row.Append(new Title()).SetData(key, name);
            if (id == currentTitleId)
            {
                row.Append(new GameLabel("TAG_CURRENT"), "title-tag title-tag--current");
            }
            else if (!isOwned)
            {
                row.Append(new GameLabel(howToEarn), "title-how");
                row.Append("title-tag title-tag--locked");
            }
        }
    }
}
