/*
 * Names the occasions that key SoundSettings. Values follow the order, so an entry inserted before
 * Click moves Click from 1 to 2.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch;

public enum SoundType
{
    None,
    Click,
    Back,
    Switch,
    Select,
    Page,
    Show,
    Hide,
    Special,
    Finish,
    Event,
    Success,
    Fail,
    TimeOut,
    Start,
    LevelUp,
    Round,
    Clock,
    Cast,
    Ready,
    Reward,
    Hit,
    Boss,
    BuffGet,
    BuffImpact,
    Capture,
    Deploy,
    Upgrade,
    Warning,
    Coin,
}
