namespace Kiv;

/// <summary>Where the game's content comes from and whether it may be updated.</summary>
public sealed class AppMainifestSettings
{
    public string Manifest = "manifest.json";
    public string NamespaceManifest = "manifest_namespace.json";

    /// <summary>Base address of the published manifests; without it the program is never updated.</summary>
    public string AppInfoPath = "";

    /// <summary>Content has one folder for each namespace.</summary>
    public bool Namespace;

    /// <summary>Content is loaded from bundles; otherwise from the built-in resources.</summary>
    public bool AssetBundle = true;

    /// <summary>All content is built in: no bundles, no updates.</summary>
    public bool CStatus;

    /// <summary>The game logic is the compiled one; no assembly is loaded from a content package.</summary>
    public bool ScriptVmLocal = true;
    public bool EditorTest;
    public bool Single;
    public bool Debug;
    public bool Update;

    /// <summary>Changed bundles are fetched as soon as the main namespace was updated.</summary>
    public bool Auto;
    public string ns = "main";
}
