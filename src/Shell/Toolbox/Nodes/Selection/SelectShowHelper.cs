namespace Kiv;

using Hexmarch.Engine;

[Saved]
public class SelectShowItem
{
    public string key = "";
    public SceneObject? obj;
}

/// <summary>Shows and binds the one object whose key is the bound text, and hides the others.</summary>
public class SelectShowHelper : NodeHelper
{
    public List<SelectShowItem> list = [];

    public override BindDataType bindDataType => BindDataType.String;

    public override void Init()
    {
        base.Init();
        foreach (var entry in list)
        {
            if (entry.obj is not null)
                BindEvent(entry.obj);
        }
    }

    public override void BindData(string value)
    {
        // One object may stand under several keys.
        SceneObject? chosen = null;
        foreach (var entry in list)
        {
            if (entry.key != value)
            {
                if (entry.obj != chosen)
                    entry.obj?.Active = false;
                continue;
            }
            chosen = entry.obj;
            chosen?.Active = true;
            if (chosen?.Get<NodeHelper>() is not { } node)
                continue;
            child.Clear();
            child.Add(node);
            SetChildData(data);
        }
    }
}
