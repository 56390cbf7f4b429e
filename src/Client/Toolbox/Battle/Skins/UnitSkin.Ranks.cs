namespace Kiv;

/// <summary>Which of the figures are in use: by their own health, and by the kind of road.</summary>
public partial class UnitSkin
{
    /// <summary>Seconds that a fallen figure lies before it is hidden.</summary>
    public float hideTime = 0.5f;

    private string roadType = "";

    /// <summary>Only the figures that are made for this kind of road are shown.</summary>
    public void SetRoadType(string type)
    {
        roadType = type;
        for (var i = 0; skinItemShow && i < objs.Count; i++)
            ShowFigure(i);
    }

    /// <summary>Keeps the figures that have health, one number each, and sets them in formation.</summary>
    public void InitHealth(int[] healths)
    {
        KeepLiving(healths, static figure => figure.Hide());
        SetFormation(0);
    }

    /// <summary>Figures without health fall, and those that have it again stand up.</summary>
    public void UpdateHealth(int[] healths) => KeepLiving(healths, figure => figure.Fall(hideTime));

    private void KeepLiving(int[] healths, Action<UnitSkinItem> remove)
    {
        var before = objs.ToList();
        objs.Clear();
        objs.AddRange(list.Where((_, i) => healths.ElementAtOrDefault(i) > 0));
        foreach (var figure in before.Except(objs))
            remove(figure);
        for (var i = 0; skinItemShow && i < objs.Count; i++)
        {
            if (!before.Contains(objs[i]))
                ShowFigure(i);
        }
    }
}
