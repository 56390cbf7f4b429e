namespace Kiv;

/// <summary>Selects one of the behaviour models of an <see cref="AiSoul"/>.</summary>
public enum AiModelKey
{
    Standby,
    Attack,
    Defense,
    Escape,
}
