namespace Hexmarch.Tests;

/// <summary>What no player would understand, and what of it happened in one battle.</summary>
internal sealed record Problem(string What, string Details);
