namespace Game.Defines;

using Hexmarch;

/// <summary>A trick and the character level that unlocks it.</summary>
public readonly record struct CharacterTrick(int Id, int Level)
{
    public static CharacterTrick Read(object? data)
    {
        var row = TableRow.From(data);
        return new(row.Int(0), row.Int(1));
    }
}
