namespace Game.Spaces;

using Game.Elements;

// Formations: named groups of buildings, put together by clicks in the table view and commanded as one.
public partial class CoreUISpace
{
    /// <summary>It is emptied whenever the player switches to another formation.</summary>
    private const string ScratchFormation = "0";

    private readonly Dictionary<string, List<BuildElement>> _formationMap = [];
    private string _formationKey = ScratchFormation;

    private List<BuildElement> Formation =>
        _formationMap.TryGetValue(_formationKey, out var list) ? list : _formationMap[_formationKey] = [];

    public bool InSelect(BuildElement b) => Formation.Contains(b);

    private void BindFormations()
    {
        Page.On(CoreSystemEvent.InitFormation, (string key) => _formationKey = key);
        Page.On(CoreSystemEvent.SwitchFormation, (string key) => SwitchFormation(key));
    }

    private void SwitchFormation(string key)
    {
        foreach (var build in Formation.ToList())
        {
            if (_formationKey == ScratchFormation)
                RemoveBuildCb(build, _formationKey);
            else
                build.Cancel();
        }
        _formationKey = key;
        Formation.ForEach(build => build.Select());
    }

    private void ToggleInFormation(BuildElement build)
    {
        if (!IsOwnSide(build))
            return;
        var leaves = InSelect(build);
        // A building belongs to one formation at most.
        RemoveBuildCb(build, build.mapKey);
        if (!leaves)
            AddSelectBuild(build);
        Page.Send(leaves ? CoreSystemMessage.CancelBuild : CoreSystemMessage.SelectBuild, GetBuildInfo(build));
    }

    private void AddSelectBuild(BuildElement b)
    {
        Formation.Add(b);
        b.Select();
        b.SetMapKey(_formationKey, RemoveBuildCb);
    }

    /// <summary>Also called by a building that changes hands.</summary>
    private void RemoveBuildCb(BuildElement b, string key)
    {
        b.Cancel();
        b.SetMapKey("", null);
        _formationMap.GetValueOrDefault(key)?.Remove(b);
    }
}
