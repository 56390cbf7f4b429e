namespace Kiv;

using Hexmarch.Engine;

/// <summary>The names of all shapes. Saved maps hold their numbers.</summary>
public partial class BuildBlock
{
    public enum Type
    {
        None,
        All,
        Center,
        WallTop,
        WallBottom,
        WallLeft,
        WallRight,
        OutTopLeft,
        OutTopRight,
        OutBottomLeft,
        OutBottomRight,
        InTopLeft,
        InTopRight,
        InBottomLeft,
        InBottomRight,
        One1,
        One2,
        One3,
        One4,
        One5,
        One6,
        Two1,
        Two2,
        Two3,
        Two4,
        Two5,
        Two6,
        Three1,
        Three2,
        Three3,
        Three4,
        Three5,
        Three6,
        Four1,
        Four2,
        Four3,
        Four4,
        Four5,
        Four6,
        Five1,
        Five2,
        Five3,
        Five4,
        Five5,
        Five6,
        Between1,
        Between2,
        Between3,
        Between4,
        Between5,
        Between6,
        BetweenTwo1,
        BetweenTwo2,
        BetweenTwo3,
        BetweenThree1,
        BetweenThree2,
        BetweenFour1,
        BetweenFour2,
        BetweenFour3,
        BetweenFour4,
        BetweenFour5,
        BetweenFour6,
        BetweenLeft1,
        BetweenLeft2,
        BetweenLeft3,
        BetweenLeft4,
        BetweenLeft5,
        BetweenLeft6,
        BetweenRight1,
        BetweenRight2,
        BetweenRight3,
        BetweenRight4,
        BetweenRight5,
        BetweenRight6,
        BetweenCenter1,
        BetweenCenter2,
        BetweenCenter3,
    }

    /// <summary>
    /// A family of types, one shape in all its rotations; None for the types before <see cref="Type.One1"/>.
    /// </summary>
    public enum Shape
    {
        None,
        All,
        Center,
        WallTop,
        WallBottom,
        WallLeft,
        WallRight,
        OutTopLeft,
        OutTopRight,
        OutBottomLeft,
        OutBottomRight,
        InTopLeft,
        InTopRight,
        InBottomLeft,
        InBottomRight,
        One,
        Two,
        Three,
        Four,
        Five,
        Between,
        BetweenTwo,
        BetweenThree,
        BetweenFour,
        BetweenLeft,
        BetweenRight,
        BetweenCenter,
    }

    /// <summary>Yaw of each family's model in its first type.</summary>
    [Saved]
    public record struct MoreAngle
    {
        public float one;
        public float two;
        public float three;
        public float four;
        public float five;
        public float between;
        public float betweenTwo;
        public float betweenThree;
        public float betweenFour;
        public float betweenLeft;
        public float betweenRight;
        public float betweenCenter;
    }

    /// <summary>
    /// Some of a cell's neighbours. On a square terrain they lie where they are called; on a hex terrain Top is S,
    /// Bottom N, TopRight SE, TopLeft SW, BottomRight NE and BottomLeft NW.
    /// </summary>
    [Saved]
    public record struct Range
    {
        public bool Bottom;
        public bool BottomLeft;
        public bool BottomRight;
        public bool Left;
        public bool Right;
        public bool Top;
        public bool TopLeft;
        public bool TopRight;

        /// <summary>The six hex sides as bits, in the order in which they turn: N, NW, SW, S, SE, NE.</summary>
        internal int Sides
        {
            readonly get =>
                (Bottom ? 1 : 0)
                | (BottomLeft ? 2 : 0)
                | (TopLeft ? 4 : 0)
                | (Top ? 8 : 0)
                | (TopRight ? 16 : 0)
                | (BottomRight ? 32 : 0);
            set
            {
                Bottom = (value & 1) != 0;
                BottomLeft = (value & 2) != 0;
                TopLeft = (value & 4) != 0;
                Top = (value & 8) != 0;
                TopRight = (value & 16) != 0;
                BottomRight = (value & 32) != 0;
            }
        }

        internal static int Side(HexDirectionRow r) => r <= HexDirectionRow.N ? 1 << (HexDirectionRow.N - r) : 0;

        internal readonly bool Has(HexDirectionRow r) => (Sides & Side(r)) != 0;

        /// <summary>The sides for which the predicate is true.</summary>
        internal static Range Of(Func<HexDirectionRow, bool> isSet)
        {
            var sides = 0;
            for (var r = HexDirectionRow.NE; r <= HexDirectionRow.N; r++)
            {
                if (isSet(r))
                    sides |= Side(r);
            }

            return new() { Sides = sides };
        }

        public override readonly string ToString() =>
            $"Bottom: {Bottom}, BottomLeft: {BottomLeft}, BottomRight: {BottomRight}, Top: {Top}, TopLeft: {TopLeft}, TopRight: {TopRight}";
    }
}
