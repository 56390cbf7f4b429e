namespace Ashdrake.Elements;

using Game.Elements;
using Hexmarch;

/// <summary>Shows free data that the rules report, and counts how often they have reported it.</summary>
public class FreeElement : DataElement
{
    public Json? Data { get; private set; }
    public int num { get; private set; }

    public virtual void InitData(Json data) => Data = data;

    public virtual void UpdateData(Json data) => Data = data;

    public virtual void Add() => num++;

    public void Clear() => num = 0;
}
