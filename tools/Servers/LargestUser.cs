namespace Hexmarch.Servers;

/// <summary>Where room is short, something of whoever uses the most gives way, so that nobody can keep the others out.</summary>
public static class LargestUser
{
    /// <summary>
    /// Each time the largest thing of the user whose things are the largest together, until so much has given way. One program can have
    /// very many things, so each is measured once.
    /// </summary>
    public static List<T> LargestOfTheLargestUsers<T, TUser>(
        this IEnumerable<T> things,
        Func<T, TUser> userOf,
        Func<T, long> sizeOf,
        long tooMuch
    )
    {
        if (tooMuch <= 0)
            return [];
        var users = new PriorityQueue<Queue<(T Thing, long Size)>, long>();
        var measured = things.Select(thing => (Thing: thing, Size: sizeOf(thing))).Where(thing => thing.Size > 0);
        foreach (var own in measured.GroupBy(thing => userOf(thing.Thing)))
            users.Enqueue(new(own.OrderByDescending(thing => thing.Size)), -own.Sum(thing => thing.Size));
        List<T> found = [];
        while (tooMuch > 0 && users.TryDequeue(out var own, out var rank))
        {
            var (largest, size) = own.Dequeue();
            found.Add(largest);
            tooMuch -= size;
            if (own.Count > 0)
                users.Enqueue(own, rank + size);
        }
        return found;
    }
}
