[assembly: TestCollectionOrderer(typeof(Hexmarch.Tests.NameOrder))]
[assembly: TestMethodOrderer(typeof(Hexmarch.Tests.NameOrder))]
[assembly: TestCaseOrderer(typeof(Hexmarch.Tests.NameOrder))]

namespace Hexmarch.Tests;

using Xunit.v3;

/// <summary>
/// Runs the tests in the order of their names. The runner's own order depends on the checkout's path, so a test that is
/// disturbed by another one would fail in one folder and pass in the next.
/// </summary>
public sealed class NameOrder : ITestCollectionOrderer, ITestMethodOrderer, ITestCaseOrderer
{
    IReadOnlyCollection<T> ITestCollectionOrderer.OrderTestCollections<T>(IReadOnlyCollection<T> collections) =>
        [.. collections.OrderBy(collection => collection.TestCollectionDisplayName, StringComparer.Ordinal)];

    IReadOnlyCollection<T?> ITestMethodOrderer.OrderTestMethods<T>(IReadOnlyCollection<T?> methods)
        where T : default => [.. methods.OrderBy(method => method?.MethodName, StringComparer.Ordinal)];

    IReadOnlyCollection<T> ITestCaseOrderer.OrderTestCases<T>(IReadOnlyCollection<T> cases) =>
        [.. cases.OrderBy(test => test.TestCaseDisplayName, StringComparer.Ordinal)];
}
