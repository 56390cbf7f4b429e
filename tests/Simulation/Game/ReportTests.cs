/*
 * Plays small matches and checks the change reports that the logic hands to its view. Each test
 * places buildings in a Match, attaches a proxy view through Watch and then triggers an action on
 * match.Logic. The proxy passes the arguments of each view call to a callback, which collects the
 * UpdateResult objects or throws. Watch is called after the buildings are placed, so calls made
 * while placing them do not reach the callback.
 */
namespace Hexmarch.Tests;

using System.Reflection;
using global::Core.Defines;

public class ReportTests
{
    [Theory]
    [InlineData(0, 0)]
    [InlineData(3, 1)]
    public void ACaptureReportsTheFormerStrengtheningAndBadge(int strengthenId, int toolId)
    {
        var match = new Match(content: true);
        var defender = match.Side(2);
        match.Build(20, 20, "camp", defender);
        var build = match.Build(8, 2, "mansion", defender);
        build.strengthenId = strengthenId;
        build.toolId = toolId;
        var reports = new List<UpdateResult>();
        Watch(match, arguments => reports.AddRange(arguments.OfType<UpdateResult>()));

        var attackers = match.Logic.MakeUnit(match.Side(1).account, new(8, 2), 1, 1, 1, 10)!;
        match.Logic.ChangeBuild(attackers, build);

        var capture = reports.Single(report => report.HasField(DefineType.Identity));
        Assert.Equal(strengthenId, capture.GetOldField(DefineType.StrengthenId));
        // No badge is reported as null, while no strengthening is reported as 0: the row (0, 0)
        // expects 0 and null, the row (3, 1) expects 3 and 1.
        Assert.Equal(toolId > 0 ? toolId : null, capture.GetOldField(DefineType.ToolId));
    }

    [Theory]
    [InlineData("changeIdentity")]
    [InlineData("reduceLevel")]
    public void OnlyAStrengtheningThatWasThereIsReportedAsGone(string effect)
    {
        var match = new Match(content: true);
        var capital = match.Build(2, 2, "camp", match.Side(1));
        var strengthened = match.Build(8, 2, "mansion", match.Side(2));
        var plain = match.Build(14, 2, "mansion", match.Side(2));
        strengthened.strengthenId = 3;
        var reports = new List<UpdateResult>();
        Watch(match, arguments => reports.AddRange(arguments.OfType<UpdateResult>()));

        match.Logic.ExecuteCustomDirect(effect, "", new(), capital, strengthened);
        match.Logic.ExecuteCustomDirect(effect, "", new(), capital, plain);

        // Distinct counts a report that arrives in several calls once. A second StrengthenId
        // report, from the plain building, would make Single fail.
        var gone = Assert.Single(reports.Distinct(), report => report.HasField(DefineType.StrengthenId));
        Assert.Equal((0, 0), (gone.GetOldField(DefineType.StrengthenId), strengthened.strengthenId));
    }

    [Fact]
    public void AViewThatThrowsStopsNoRebuild()
    {
        var match = new Match();
        match.Build(2, 2, "house");
        match.Build(8, 2, "house");
        var calls = 0;
        Watch(match, _ => throw new InvalidOperationException($"call {++calls}"));

        match.Logic.Refresh();
        match.Logic.Destroy();

        // Had the first exception escaped, Refresh would have ended the test with the count at 1.
        Assert.Equal(4, calls);
        Assert.Empty(match.Logic.BuildList);
        Errors.Expect("InvalidOperationException: call");
    }

    private static void Watch(Match match, Action<object?[]> onCall)
    {
        var view = DispatchProxy.Create<CoreMapHandle, View>();
        ((View)view).OnCall = onCall;
        match.Logic.SetTransfer(view);
    }

    public class View : DispatchProxy
    {
        /// <summary>
        /// The default does nothing, because DispatchProxy.Create makes the object before Watch can
        /// set the callback.
        /// </summary>
        public Action<object?[]> OnCall { get; set; } = _ => { };

        protected override object? Invoke(MethodInfo? method, object?[]? args)
        {
            OnCall(args ?? []);
            return null;
        }
    }
}
