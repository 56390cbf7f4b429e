namespace Kiv;

// Selects one of the behaviour models of an <see cref="AiSoul"/>.

public enum AiModelKey
{
    Standby,
    Attack,
    Defense,
    Escape,
}
