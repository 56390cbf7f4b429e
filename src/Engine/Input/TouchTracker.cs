namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>
/// The fingers on the screen. Each is seen at least twice, as begun and as ended, however short its tap was.
/// </summary>
internal sealed class TouchTracker
{
    private readonly List<Finger> _fingers = [];
    public readonly List<Touch> Seen = [];

    public void Down(int id, Vector2 point)
    {
        if (Find(id) is null)
            _fingers.Add(new(id) { Point = point, Last = point });
    }

    public void Move(int id, Vector2 point)
    {
        if (Find(id) is { } finger)
            finger.Point = point;
    }

    public void Up(int id)
    {
        if (Find(id) is { } finger)
            finger.End = TouchPhase.Ended;
    }

    public void Cancel()
    {
        foreach (var finger in _fingers)
            finger.End ??= TouchPhase.Cancelled;
    }

    public void Step()
    {
        Seen.Clear();
        for (var i = 0; i < _fingers.Count; i++)
        {
            var finger = _fingers[i];
            var motion = finger.Point == finger.Last ? TouchPhase.Stationary : TouchPhase.Moved;
            var phase = finger.Begun ? finger.End ?? motion : TouchPhase.Began;
            Seen.Add(new(finger.Id, phase, finger.Point, finger.Point - finger.Last));
            finger.Last = finger.Point;
            finger.Begun = true;
            if (phase >= TouchPhase.Ended)
                _fingers.RemoveAt(i--);
        }
    }

    private Finger? Find(int id)
    {
        foreach (var finger in _fingers)
        {
            if (finger.Id == id && finger.End is null)
                return finger;
        }

        return null;
    }

    private sealed class Finger(int id)
    {
        public readonly int Id = id;
        public Vector2 Point;
        public Vector2 Last;
        public bool Begun;
        public TouchPhase? End;
    }
}
