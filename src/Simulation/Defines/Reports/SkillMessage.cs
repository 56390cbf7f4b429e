namespace Core.Defines;

using Hexmarch;

/// <summary>A direct casts its skill at these targets or cells.</summary>
public sealed class SkillMessage
{
    public int SkillId;
    public List<CoreData> TargetList = [];
    public List<Vector2Int> PositionList = [];
}
