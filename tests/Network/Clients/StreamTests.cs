/*
 * Checks the pieces that turn the game's values into network data and back: the pooled writer and
 * its reader, the formatters, the sampling queue, the queue between two threads, and the frame
 * counter of a sender. The tests do not depend on each other and open no connection. Where time
 * matters they move a clock by hand.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Kiv.Halvex;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

public sealed class StreamTests : NetworkTest
{
    [Fact]
    public void AWriterHoldsWhatFitsAndGivesItsArraysBackWhenItsLastHolderCloses()
    {
        var writer = new StreamWriter(3);
        // An object array, which the writer hands to the pool at the end. The string array below
        // has the same length but must stay out of it.
        object?[] pair = [1, 2];
        writer.SendNext(pair);
        writer.SendNext(new[] { "texts", "stay" });
        writer.SendNext(null);
        // The limit is three items. The fourth is dropped with a logged error, and Count stays 3.
        writer.SendNext("too much");
        Errors.Expect("StreamWriter max is 3");

        // Adds a second holder, so the first Close leaves the contents alone and the second gives
        // the arrays back.
        writer.Alloc();
        writer.Close(release: true);
        Assert.Equal(3, writer.Count);
        writer.Close(release: true);
        Assert.Same(pair, ObjectPool.Get(2));
        // The pool has no other array of two, or it would be a string array, to which storing a
        // number would throw.
        Assert.IsType<object[]>(ObjectPool.Get(2));
    }

    [Theory]
    [InlineData("2", "0000803F 00000040")]
    [InlineData("3", "0000803F 00000040 00004040")]
    [InlineData("q", "00008040 0000803F 00000040 00004040")]
    public void VectorsTravelAsLittleEndianFloats(string code, string bytes)
    {
        object value = code switch
        {
            "2" => new Vector2(1, 2),
            "3" => new Vector3(1, 2, 3),
            _ => (object)new Quaternion(1, 2, 3, 4),
        };
        Assert.Equal(Hex(bytes), SerializeTypes.GetFormatter(value.GetType())!.Serialize(value));
        Assert.Equal(value, SerializeTypes.GetFormatter(code)!.Deserialize(Hex(bytes)));
    }

    [Theory]
    [InlineData(2, 1.234f, -0.5f, "7B B2", 1.23f)]
    [InlineData(0, 2.5f, 0, "02 00", 2)]
    [InlineData(0, 3.5f, 0, "04 00", 4)]
    [InlineData(0, 127, 0, "7F00 0000", 127)]
    public void APositionKeepsTheSettingsDecimals(int accuracy, float x, float z, string bytes, float decodedX)
    {
        // The settings are static and decide how both directions scale.
        var before = ConnectManager.ServerSettings;
        AtEnd(() => ConnectManager.ServerSettings = before);
        ConnectManager.ServerSettings = new() { PositionAccuracy = accuracy };
        // With two decimals 1.234 becomes 123, or 7B, and -0.5 becomes 50 with the top bit as its
        // sign, or B2. Halves go to the even neighbour: 2.5 gives 2 and 3.5 gives 4. At 127 each
        // coordinate takes two bytes. The height 7 is not sent and comes back as 0.
        Assert.Equal(Hex(bytes), PositionSerializeFormatter.instance.Serialize(new Vector3(x, 7, z)));
        Assert.Equal(new Vector3(decodedX, 0, z), PositionSerializeFormatter.instance.Deserialize(Hex(bytes)));
    }

    [Fact]
    public void AReaderDecodesByTypeAndStopsAtTheEnd()
    {
        var reader = new StreamReader([(byte)7, Hex("0000803F 00000040")]);
        Assert.Equal((7, new Vector2(1, 2)), (reader.ReceiveNext<int>(), reader.ReceiveNext<Vector2>()));
        var untouched = 5;
        // At the end the reader returns false and leaves the variable as it was.
        Assert.False(reader.DeSerialize(ref untouched));
        Assert.Equal(5, untouched);
    }

    [Fact]
    public void AQueueSamplesAtItsRateAndRepeatsTheLastSample()
    {
        var clock = new GameClock();
        var (sender, receiver) = (new StreamQueue(10, clock), new StreamQueue(10, clock));
        // Ten samples a second, and frames of 0.04 seconds: the next sample is due after three
        // frames, so frames 0, 3 and 6 are kept. Both values of a frame are kept or dropped
        // together.
        for (var frame = 0; frame < 8; frame++)
        {
            clock.Advance(0.04f);
            sender.SendNext(frame);
            sender.SendNext(-frame);
        }
        var writer = new StreamWriter(20);
        sender.Serialize(writer);
        Assert.Null(receiver.ReceiveNext());
        receiver.Deserialize(new(writer.ToArray()));
        // Each pass reads two values. When the samples run out, the last pair, 6 and -6, is
        // repeated.
        Assert.Equal(
            [0, 0, 3, -3, 6, -6, 6, -6],
            Enumerable.Range(0, 8).Select(_ => (int)receiver.ReceiveNext()!).ToList()
        );
    }

    [Fact]
    public void AConsumerGetsWhatWasPushedBeforeItsLastSwitch()
    {
        var queue = new SwitchQueue<int>(capacity: 1);
        queue.Push(1);
        queue.Push(2);
        // Empty asks about the consumer's side, which gets nothing before Switch. The two pushes
        // also exceed the capacity of 1, which is a start and no limit.
        Assert.True(queue.Empty());
        queue.Switch();
        queue.Push(3);
        Assert.Equal((1, 2, true), (queue.Pop(), queue.Pop(), queue.Empty()));
        queue.Switch();
        Assert.Equal((3, true), (queue.Pop(), queue.Empty()));

        queue.Push(4);
        // Clear has to drop what was pushed but not yet switched as well.
        queue.Clear();
        queue.Switch();
        Assert.True(queue.Empty());
    }

    [Fact]
    public void AFrameCounterThatWrapsSkipsOneNumber()
    {
        var info = new MessageInfo();
        info.Update(localFrame: 10, senderFrame: 250);
        // The sender's counter goes from 250 over its end to 3. It counts as 3 - 250 + 255 = 8,
        // one less than the 9 local frames.
        info.Update(localFrame: 19, senderFrame: 3);
        Assert.Equal((9, 8, 8), (info.DiffLocal, info.Diff, info.MinDiff));
    }
}
