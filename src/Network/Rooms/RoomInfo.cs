namespace Kiv.Halvex.Network;

using MessagePack;

/// <summary>A room as it is listed, and as its members hold it.</summary>
[MessagePackObject]
public sealed class RoomInfo
{
    [Key(0)]
    public string? identity;

    /// <summary>Places, the master's among them.</summary>
    [Key(1)]
    public int number;

    /// <summary>The master has set the places anew since the room was made.</summary>
    [IgnoreMember]
    public bool hasNewNumber;

    /// <summary>Places taken.</summary>
    [Key(2)]
    public int clients;

    [Key(3)]
    public bool running;

    /// <summary>A joiner must have exactly this version.</summary>
    [Key(4)]
    public string? appVersion;

    /// <summary>Map and rules, in the application's own form.</summary>
    [Key(5)]
    public byte[]? data;

    [SerializationConstructor]
    public RoomInfo() { }

    public RoomInfo(int number, string? appVersion, byte[]? data)
    {
        this.number = number;
        this.appVersion = appVersion;
        this.data = data;
    }

    public RoomInfo WithData(byte[]? other)
    {
        var copy = (RoomInfo)MemberwiseClone();
        copy.data = other;
        return copy;
    }
}
