namespace Kiv.Halvex.Network;

/// <summary>The services of the centre. Rooms have the same number on the local network.</summary>
public static class ServiceNumber
{
    public const byte Chat = 1;
    public const byte ObjectSync = 2;
    public const byte MapNodes = 3;
    public const byte Rooms = 4;
    public const byte Matchmaking = 5;
}
