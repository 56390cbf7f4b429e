namespace project.game.define;

/// <summary>The <c>mode</c> of map records, which names the table of the map. It is not the simulation's map type.</summary>
public enum MapMode
{
    Single = 2,
    Pve = 3,
    Pvp = 4,
    Challenge = 5,
    Endless = 6,
}
