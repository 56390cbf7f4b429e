namespace Kiv;

using Hexmarch;

// A computer player as data: models of behaviour with their commands and with what these require. Every record reads
// itself from a row, a nested list without names, and writes the same row again.

public enum AiModelKey
{
    Standby,
    Attack,
    Defense,
    Escape,
}
