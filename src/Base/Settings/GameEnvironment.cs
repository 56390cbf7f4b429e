namespace Hexmarch;

using Kiv;

/// <summary>The environment's name, resolved at first use. It replaces "{Env}" in every configured address.</summary>
public static class GameEnvironment
{
    public const string Mark = "{Env}";
    private static string? _name;

    public static string Name
    {
        get => _name ??= (BuiltIn.Load<ManagerSettings>(nameof(ManagerSettings)) ?? new()).GetEnv();
        set => _name = value;
    }

    public static string Fill(string address) => address.Replace(Mark, Name);
}
