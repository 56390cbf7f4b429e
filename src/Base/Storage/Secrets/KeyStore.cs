namespace Hexmarch;

using System.ComponentModel;
using System.Diagnostics;
using System.Text;

/// <summary>
/// Accesses the system's key store through its command-line tool: the keyring of a Linux desktop or the keychain of a
/// Mac. Secrets are passed on standard input, never as arguments, which every user of the machine can read.
/// </summary>
public sealed class KeyStore(string program, KeyStore.Command set, KeyStore.Command get, KeyStore.Command remove)
{
    /// <summary>Builds the tool's arguments and standard input for an account and its secret.</summary>
    public delegate (string Arguments, string Input) Command(string account, string secret);

    /// <summary>A locked keyring may ask its user first; after this timeout the secret goes into a file.</summary>
    private static readonly TimeSpan ToolTimeout = TimeSpan.FromSeconds(20);

    /// <summary>
    /// Null on Windows, where <see cref="SecretFile"/> uses the system's encryption, and when the tool is missing.
    /// </summary>
    public static KeyStore? Find()
    {
        if (OperatingSystem.IsMacOS())
            return Keychain("/usr/bin/security");
        var tool = (Environment.GetEnvironmentVariable("PATH") ?? "")
            .Split(Path.PathSeparator)
            .Select(folder => Path.Combine(folder, "secret-tool"))
            .FirstOrDefault(File.Exists);
        return OperatingSystem.IsLinux() && tool is not null ? Keyring(tool) : null;
    }

    public static KeyStore Keyring(string tool) =>
        new(
            tool,
            (account, secret) => ($"store --label=Hexmarch application hexmarch account {account}", secret),
            (account, _) => ($"lookup application hexmarch account {account}", ""),
            (account, _) => ($"clear application hexmarch account {account}", "")
        );

    private static KeyStore Keychain(string tool) =>
        new(
            tool,
            (account, secret) => ("-i", $"add-generic-password -U -s Hexmarch -a {account} -w {secret}\n"),
            (account, _) => ($"find-generic-password -s Hexmarch -a {account} -w", ""),
            (account, _) => ($"delete-generic-password -s Hexmarch -a {account}", "")
        );

    public bool Set(string name, string value)
    {
        // The prefix keeps an empty value from being stored as an empty secret.
        var encoded = Convert.ToBase64String(Encoding.UTF8.GetBytes("=" + value));
        return Run(set, name, encoded) is not null && Get(name) == value;
    }

    public string? Get(string name)
    {
        var encoded = Run(get, name, "")?.Trim();
        var decoded = new byte[4096];
        if (string.IsNullOrEmpty(encoded) || !Convert.TryFromBase64String(encoded, decoded, out var length))
            return null;
        return Encoding.UTF8.GetString(decoded, 1, length - 1);
    }

    public void Remove(string name) => Run(remove, name, "");

    /// <summary>The tool's output; null when it failed.</summary>
    private string? Run(Command command, string name, string secret)
    {
        // Two games on one machine have different data folders and players, so the device id is part of the account.
        var (arguments, input) = command($"{name}-{Machine.DeviceId}", secret);
        try
        {
            using var tool = Process.Start(
                new ProcessStartInfo(program, arguments)
                {
                    RedirectStandardInput = true,
                    RedirectStandardOutput = true,
                    RedirectStandardError = true,
                }
            )!;
            tool.StandardInput.Write(input);
            tool.StandardInput.Close();
            var output = tool.StandardOutput.ReadToEndAsync();
            if (tool.WaitForExit(ToolTimeout))
                return tool.ExitCode == 0 ? output.Result : null;
            tool.Kill();
            return null;
        }
        catch (Exception e) when (e is Win32Exception or IOException)
        {
            return null;
        }
    }
}
