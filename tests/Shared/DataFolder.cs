namespace Hexmarch.Tests;

/// <summary>
/// A data folder of its own for a test, so that it finds and leaves nothing on the developer's machine.
/// </summary>
public sealed class DataFolder : IDisposable
{
    private readonly (string Data, string Key, string FormerKey, SystemCipher? Cipher, KeyStore? System) _before = (
        Machine.DataFolder,
        SecretFile.KeyFile,
        SecretFile.FormerKeyFile,
        SecretFile.System,
        ProtectedStorage.System
    );

    /// <summary>In this variable, a test names the folder of a game that it starts as a process.</summary>
    public const string Variable = "HEXMARCH_TEST_FOLDER";

    public string Path { get; } =
        Environment.GetEnvironmentVariable(Variable) ?? Directory.CreateTempSubdirectory("hexmarch").FullName;

    public DataFolder()
    {
        Machine.DataFolder = At("data");
        SecretFile.KeyFile = At("elsewhere/key");
        SecretFile.FormerKeyFile = At("usual data/key");
        ProtectedStorage.System = null;
    }

    public string At(string name) => System.IO.Path.Combine(Path, name);

    public IEnumerable<string> Files => Directory.EnumerateFiles(Path, "*", SearchOption.AllDirectories);

    public void Dispose()
    {
        (Machine.DataFolder, SecretFile.KeyFile, SecretFile.FormerKeyFile, SecretFile.System, ProtectedStorage.System) =
            _before;
        Directory.Delete(Path, recursive: true);
    }
}
