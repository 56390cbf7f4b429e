namespace Kiv.Halvex.Network;

using Hexmarch;
using MessagePack;

/// <summary>
/// Asks whoever joins a room for its password. The centre has one for each room, and so has the host of a room on the local
/// network. Outside the room its data is shown as <see cref="Hide"/> leaves it.
/// </summary>
public sealed class RoomLock(TimeProvider time)
{
    /// <summary>What stands in a room's data in the password's place.</summary>
    public const string Hidden = "******";

    /// <summary>Why a joiner is refused.</summary>
    public const string WrongPassword = "wrong_password",
        TooManyTries = "too_many_passwords";

    /// <summary>Where the game's record of a room has its password. The rest is unknown here.</summary>
    private const int Position = 11;

    /// <summary>A password has six digits, so an address would need weeks to find it.</summary>
    private readonly Allowances<string> _tries = new(time.GetSeconds, atOnce: 10, perSecond: 0.2);

    /// <param name="data">The room's.</param>
    /// <param name="joiner">An address, or the id of a player at the master's own address.</param>
    /// <returns>Null when the joiner knows the password, or the room has none.</returns>
    public string? WhyRefused(byte[]? data, string password, string joiner)
    {
        var (expected, _) = Find(data);
        if (expected == "")
            return null;
        // Only wrong ones count: a whole class may know it.
        if (!_tries.Take(joiner, 0))
            return TooManyTries;
        if (password == expected)
            return null;
        _tries.Take(joiner);
        return WrongPassword;
    }

    /// <summary>A room's data for those who are not in it: they see that it has a password.</summary>
    public static byte[]? Hide(byte[]? data)
    {
        var (password, place) = Find(data);
        return password == "" ? data : [.. data![..place.Start], .. Wire.Encode(Hidden), .. data[place.End..]];
    }

    /// <summary>Data in another form has no password.</summary>
    private static (string Password, Range Place) Find(byte[]? data)
    {
        if (data is null)
            return ("", default);
        var reader = new MessagePackReader(data);
        try
        {
            if (reader.NextMessagePackType != MessagePackType.Array || reader.ReadArrayHeader() <= Position)
                return ("", default);
            for (var index = 0; index < Position; index++)
                UntrustedPack.Skip(ref reader);
            if (reader.NextMessagePackType != MessagePackType.String)
                return ("", default);
            var start = (int)reader.Consumed;
            return (reader.ReadString() ?? "", start..(int)reader.Consumed);
        }
        catch (Exception error) when (UntrustedPack.IsBadInput(error))
        {
            return ("", default);
        }
    }
}
