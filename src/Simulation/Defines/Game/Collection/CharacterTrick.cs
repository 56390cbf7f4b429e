namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

/// <summary>A trick that a character has mastered from this level on.</summary>
public readonly record struct CharacterTrick(int Id, int Level)
{
    public static CharacterTrick Read(object? data)
    {
        var row = TableRow.From(data);
        return new(row.Int(0), row.Int(1));
    }
}
