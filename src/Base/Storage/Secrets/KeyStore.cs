namespace Hexmarch;

using System.ComponentModel;
using System.Diagnostics;
using System.Text;

/// <summary>
/// The system's key store through the tool that comes with it: the keyring of a Linux desktop, the keychain of a Mac.
/// Secrets go in through the tool's input, never through its arguments, which everybody on the machine can read.
/// </summary>
public sealed class KeyStore(string program, KeyStore.Words set, KeyStore.Words get, KeyStore.Words remove)
{
    /// <summary>Arguments and input of the tool for an account and its secret.</summary>
    public delegate (string Arguments, string Input) Words(string account, string secret);

    /// <summary>A locked keyring may ask its user first; after this timeout the secret goes into a file.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(20);

    /// <summary>
    /// None on Windows, whose own encryption <see cref="SecretFile"/> uses, and where the tool is missing.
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

    public bool Set(string name, string value) =>
        Run(set, name, Convert.ToBase64String(Encoding.UTF8.GetBytes("=" + value))) is not null && Get(name) == value;

    public string? Get(string name)
    {
        var kept = new byte[4096];
        return
            Run(get, name, "")?.Trim() is { Length: > 0 } text
            && Convert.TryFromBase64String(text, kept, out var length)
            ? Encoding.UTF8.GetString(kept, 1, length - 1)
            : null;
    }

    public void Remove(string name) => Run(remove, name, "");

    /// <summary>What the tool answers; null when it failed.</summary>
    private string? Run(Words words, string name, string secret)
    {
        // Two games beside each other have two data folders, and two players.
        var (arguments, input) = words($"{name}-{Machine.DeviceId}", secret);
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
            var answer = tool.StandardOutput.ReadToEndAsync();
            if (tool.WaitForExit(Patience))
                return tool.ExitCode == 0 ? answer.Result : null;
            tool.Kill();
            return null;
        }
        catch (Exception e) when (e is Win32Exception or IOException)
        {
            return null;
        }
    }
}
