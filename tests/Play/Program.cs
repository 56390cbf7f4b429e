using Hexmarch.Tests;

// Tests.Play                  runs the tests; the usual filters work
// Tests.Play --scene NAME     opens one scene to look at and to play with
if (args is ["--scene", "menu" or "hud", ..])
    return GameByHand.Open(args[1], args.ElementAtOrDefault(2) ?? "");
if (args is ["--scene", ..])
    return SceneByHand.Open(args.ElementAtOrDefault(1));

// One player of an online test.
if (args is ["--player", var server, var language])
    return Hexmarch.Tests.Online.PlayerProcess.Run(server, language);

// One player without a server, in a network namespace of their own, or in that of another player.
if (args is ["--local-player", var cables, var device, var name, var speaks])
    return Hexmarch.Tests.Online.PlayerProcess.RunLocally(new(cables, int.Parse(device), lossPercent: 0), name, speaks);
if (args is ["--local-player", var second, var tongue])
    return Hexmarch.Tests.Online.PlayerProcess.RunLocally(cable: null, second, tongue);

if (args is ["--monkey", var outing, var seeds, var inputs])
    return Hexmarch.Tests.Monkeys.MonkeyTests.RunByHand(outing, seeds, int.Parse(inputs));

if (args is [StrictDriverTests.Switch])
    return StrictDriverTests.Draw();

return MainThreadTests.Run(args);
