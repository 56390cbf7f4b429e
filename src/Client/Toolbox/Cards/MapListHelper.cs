/*
 * Keeps the list of maps on offer and the index of the present one, and shows up to three of them
 * in its slots. BindList rebuilds that state from the bound array. Next and Prev move the index
 * round in a ring and report the new id through Change; they leave the slots alone, which are
 * filled again by the next BindList.
 */
namespace Game.Scripts.Helper;

using Hexmarch;
using Kiv;

/// <summary>A carousel of maps: the present one between its two neighbours. Its arrows report the next map's id.</summary>
public class MapListHelper : NodeHelper
{
    private readonly List<Json> _maps = [];
    private int _position = -1;

    public NodeHelper? center;
    public NodeHelper? right;
    public NodeHelper? left;
    public NodeHelper? rightButton;
    public NodeHelper? leftButton;

    /// <summary>The present map's id.</summary>
    public SelectKey currentKey = SelectKey.None;

    /// <summary>Whether the arrows can be used.</summary>
    public SelectKey openKey = SelectKey.None;

    /// <summary>Whether maps for one player are offered too.</summary>
    public SelectKey soloKey = SelectKey.None;
    public SelectKey idKey = SelectKey.None;
    public SelectKey peopleKey = SelectKey.None;

    public override BindDataType bindDataType => BindDataType.List;
    public override IEnumerable<NodeAction> Actions => [NodeAction.Change];

    public override void BindList(Json array)
    {
        rightButton?.SetData(Pick(openKey).Flag);
        leftButton?.SetData(Pick(openKey).Flag);
        _maps.Clear();
        // Stays -1 when no id matches: the centre then gets an empty object and the right slot the
        // first map.
        _position = -1;
        foreach (var map in array)
        {
            if (Pick(soloKey).Flag || peopleKey.Get(map).Int >= 2)
                _maps.Add(map);
            if (idKey.Get(map).Text == Pick(currentKey).Text)
                _position = _maps.Count - 1;
        }
        ShowMap(center, _position);
        // Both ends wrap: with the first of three maps present, the left slot shows index 2 and
        // the right one index 1.
        ShowMap(left, _position == 0 ? _maps.Count - 1 : _position - 1);
        ShowMap(right, _position == _maps.Count - 1 ? 0 : _position + 1);
    }

    public void Next() => Choose(_position + 1 < _maps.Count ? _position + 1 : 0);

    public void Prev() => Choose(_position > 0 ? _position - 1 : _maps.Count - 1);

    private void ShowMap(NodeHelper? slot, int position)
    {
        if (slot is not null)
            BindItem(slot, slot.index, _maps.ElementAtOrDefault(position) ?? Json.Object());
    }

    private void Choose(int position)
    {
        if (_maps.Count == 0)
            return;
        // Stored before it is reported, so a second press counts from the new map even if no array
        // was bound in between.
        _position = position;
        Change(idKey.Get(_maps[position]).Text);
    }
}
