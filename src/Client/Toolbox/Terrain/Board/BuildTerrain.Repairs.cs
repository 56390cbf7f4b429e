namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Repairs after a terrain was changed by hand in its scene file.</summary>
public partial class BuildTerrain
{
    /// <summary>The templates that items and stamps are made from anew, by name.</summary>
    public List<SceneObject> assetsList => field ??= [];
    public List<BuildArea> areaList => field ??= [];

    /// <summary>
    /// What may be scattered on the board, and the random generator for it: the same seed scatters it the same way.
    /// </summary>
    public List<SceneObject> randoms => field ??= [];
    public int randomValue;
    public SeededRandom? random;

    public void Random() => random = new(randomValue);

    public void UpdateArea()
    {
        foreach (var area in areaList)
            area.RefreshAll();
    }

    public void FixAreaPosition()
    {
        foreach (var area in areaList)
            area.FixPosition();
    }

    /// <summary>Makes every item anew from its template, where it stands.</summary>
    public void FixItem()
    {
        foreach (var old in Items())
        {
            if (Template(old.SceneObject) is not { } template)
                continue;
            var item = MakeInfo<BuildItem>(template, old.SceneObject);
            item.TakeOver(old);
            old.SceneObject.DestroyNow();
        }
    }

    /// <summary>Tells every item which blocks carry it.</summary>
    public void FixItemCover()
    {
        foreach (var item in Items())
            item.Cover([.. blockList.Where(block => block.item == item)]);
    }

    /// <summary>Makes every stamp anew from its template.</summary>
    public void FixSub()
    {
        for (var i = 0; i < subList.Count; i++)
        {
            var old = subList[i];
            if (Template(old.SceneObject) is not { } template)
                continue;
            var stamp = subList[i] = MakeInfo<BuildTerrain>(template, old.SceneObject);
            stamp.offset = old.offset;
            stamp.index = old.index;
            stamp.angle = old.angle;
            old.Clear();
            old.SceneObject.DestroyNow();
            stamp.Settle(this);
        }
    }

    /// <summary>Drops stamps that nobody lists; the others get their number and cell from where they are.</summary>
    public void CheckSub()
    {
        foreach (var stamp in SceneObject.GetFromChildren<BuildTerrain>())
        {
            if (!subList.Contains(stamp))
                stamp.SceneObject.DestroyNow();
        }

        for (var i = 0; i < subList.Count; i++)
        {
            subList[i].index = i;
            subList[i].offset = MathTools.ToVector3(HexCube.FromPosition(subList[i].SceneObject.Position).ToOffset());
        }
    }

    private List<BuildItem> Items() => [.. blockList.Select(block => block.item).OfType<BuildItem>().Distinct()];

    private SceneObject? Template(SceneObject made) => assetsList.Find(template => template.Name == made.Name);
}
