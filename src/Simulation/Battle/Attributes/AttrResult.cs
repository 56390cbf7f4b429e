namespace Core;

using global::Core.Defines;

/// <summary>A skill or direct that a rule triggers on one of the participants.</summary>
public readonly record struct TriggerInfo(AttrTarget Target, int SkillId, int DirectId);

/// <summary>The results of one or more runs, in order.</summary>
public class AttrResult
{
    public readonly List<ChangeInfo> Changes = [];
    public readonly List<TriggerInfo> Triggers = [];
    public readonly List<int> DestroyList = [];

    /// <summary>The skill that replaces the one being cast.</summary>
    public int? TransformedSkill;

    public void AddChange(AttrTarget target, Change change, ChangeMode mode) => Changes.Add(new(target, change, mode));

    public void AddTrigger(AttrTarget target, int skillId, int directId) =>
        Triggers.Add(new(target, skillId, directId));

    public void Merge(AttrResult? other)
    {
        if (other is null)
            return;
        Changes.AddRange(other.Changes);
        Triggers.AddRange(other.Triggers);
        DestroyList.AddRange(other.DestroyList);
    }

    public void Clear()
    {
        Changes.Clear();
        Triggers.Clear();
        DestroyList.Clear();
        TransformedSkill = null;
    }
}
