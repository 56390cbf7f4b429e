/*
 * Turns the program's arguments into an immutable record of options. Parse begins with the
 * defaults and replaces the record with a changed copy for each switch that sets something. A
 * switch with a value takes it from the same queue of words, so the loop does not meet that value
 * as a switch. Problems are not thrown but put into Error, which a caller has to look at before it
 * trusts the other properties.
 */
namespace Hexmarch;

using Kiv;

/// <summary>The program's switches.</summary>
public sealed record CommandLine
{
    public const string Help = """
        Hexmarch, a real-time strategy game on hex maps.

          -server HOST:PORT   play online on this server; without it the game is offline,
                              unless settings.json in the data folder names one
          -editor             open the game's own maps in the map editor: lists of maps get edit buttons
          -clientserver       host ranked matches for the server, without a window; docs/room-host.md
                              lists the host's own switches
          -hashdebug          compare the state of an online match after every frame and not only after
                              every tenth, to find a desync; every player of the match needs it
          -netcheck           once you are logged in, log each step of the way into an online room
          -help               show this text

        The environment variable HEXMARCH_DATA names another data folder, for a second player on one machine.
        """;

    /// <summary>
    /// Stays empty without -server. When the switch is repeated, the last address wins, since each
    /// copy overwrites the one before.
    /// </summary>
    public string Server { get; private init; } = "";
    public bool IsRoomHost { get; private init; }
    public bool IsEditor { get; private init; }
    public bool WantsHelp { get; private init; }

    /// <summary>A sentence on what is wrong; empty when all was understood.</summary>
    public string Error { get; private init; } = "";

    public static CommandLine Parse(IEnumerable<string> arguments)
    {
        var words = new Queue<string>(arguments);
        var options = new CommandLine();
        // The first error ends the loop, so no later word can replace its sentence.
        while (options.Error == "" && words.TryDequeue(out var word))
        {
            // The arms are tried from the top. "-zones 3" matches by its bare name and uses up two
            // words; "-zones=3" is one word and falls through to IsRoomHostSwitch, which wants
            // exactly one "=". Whatever no arm knows becomes an error, so a switch that other code
            // reads must be let through here too.
            options = word switch
            {
                "-help" or "--help" or "-h" => options with { WantsHelp = true },
                "-server" => options.WithServer(words.TryDequeue(out var address) ? address : ""),
                "-clientserver" => options with { IsRoomHost = true },
                "-editor" => options with { IsEditor = true },
                "-namespace" or "-zones" or "-env" => options.WithValueOf(word, words),
                // The match core and the shell read them.
                "-hashdebug" or "-netcheck" => options,
                _ when IsRoomHostSwitch(word) => options,
                // A link into the game, which the game centre reads.
                _ when word.Contains("://") && !word.StartsWith('-') => options,
                _ => options with { Error = $"There is no switch \"{word}\"." },
            };
        }
        return options;
    }

    /// <summary>The room host reads these itself.</summary>
    private static bool IsRoomHostSwitch(string word) =>
        word is "-cs-log-verbose" or "-cs-internal" or "-cs-no-restart"
        || word.Split('=')
            is [
                "-namespace"
                or "-zones"
                or "-env"
                or "-cs-restart-mb"
                or "-cs-restart-min"
                or "-cs-test-quit-rooms",
                _,
            ];

    /// <summary>
    /// Removes the value from the queue without keeping it; otherwise the loop would reject it as
    /// an unknown switch.
    /// </summary>
    private CommandLine WithValueOf(string word, Queue<string> words) =>
        words.TryDequeue(out _) ? this : this with { Error = $"{word} needs a value." };

    /// <summary>
    /// A missing address arrives as an empty string and goes through the same check as a mistyped
    /// one.
    /// </summary>
    private CommandLine WithServer(string address) =>
        Project.IsServerAddress(address)
            ? this with
            {
                Server = address,
            }
            : this with
            {
                Error = "-server needs an address of the form HOST:PORT, such as 127.0.0.1:9100.",
            };
}
