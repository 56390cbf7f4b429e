/*
 * Hands over to OtherPlayer.Run when given its switch and a port, and runs the tests otherwise.
 */
using Hexmarch.Tests;
using Xunit.Runner.InProc.SystemConsole;

if (args is [OtherPlayer.Switch, var port])
    return OtherPlayer.Run(int.Parse(port));

return await ConsoleRunner.Run(args);
