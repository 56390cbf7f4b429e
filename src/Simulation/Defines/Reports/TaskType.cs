namespace Core.Defines;

using Hexmarch;

public enum TaskType : byte
{
    None,
    Skill,
    Reach,
    Touch,
    Buff,
}
