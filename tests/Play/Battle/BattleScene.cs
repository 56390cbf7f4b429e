/*
 * Shows a match as a scene and lets keys and mouse steer it. Build lends the game its texts and
 * calls Watch, which replaces the match; Frame reads the keys before it passes the time to its
 * base. A Spectator on the match's own object moves the camera and goes with that object. Eye
 * reads _match, so it can be used only after Watch.
 */
namespace Hexmarch.Tests;

using global::Game;
using global::Core.Defines;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// Computer players fight, watched from the first side. Drag or WASD pans, the wheel zooms, the right button turns. The space bar
/// shows the next map, F the fog, Tab runs four times as fast, C colours by relation.
/// </summary>
public partial class BattleScene : TestScene
{
    private WatchedMatch _match = null!;
    private string _file = "match/101";
    private string _language = "English";

    private FreeCamera Eye => _match.View.FreeCamera;

    protected override void Build()
    {
        new SceneObject("texts").Add<LentTexts>().Load(_language);
        Watch(_file, fog: false, thread: true);
    }

    protected override void Frame(float seconds)
    {
        if (Controls.Pressed(Key.Space))
        {
            // Wraps at the end: of three files, index 2 leads to 0. A file not in the list has
            // index -1 and leads to the first.
            Watch(
                GameMaps.Files[(Array.IndexOf(GameMaps.Files, _file) + 1) % GameMaps.Files.Length],
                fog: false,
                thread: true
            );
        }

        // ViewShow is the opposite of fog, so handing it over unchanged switches the fog.
        if (Controls.Pressed(Key.F))
            ShowFog(Global.ViewShow);
        if (Controls.Pressed(Key.C))
            SwitchColours();
        if (Controls.Pressed(Key.Tab))
            Stage.Clock.Scale = Stage.Clock.Scale == 1 ? 4 : 1;
        base.Frame(seconds);
    }

    private void Watch(string file, bool fog, bool thread = false)
    {
        // There is no match before the first call. Later, the old one goes before the next opens.
        _match?.SceneObject.DestroyNow();
        _file = file;
        _match = WatchedMatch.Open(file, thread, fog);
        _match.SceneObject.Add<Spectator>().view = _match.View;
    }

    private void ShowFog(bool fog)
    {
        Global.ViewShow = Global.StatusShow = !fog;
        _match.View.RefreshFog();
        BigGameService.single.RefreshElement();
    }

    private static void SwitchColours()
    {
        Global.showType = Global.showType == ShowType.Player ? ShowType.Relation : ShowType.Player;
        BigGameService.single.RefreshElement();
    }

    /// <summary>The game's texts for as long as the scene lasts.</summary>
    private sealed class LentTexts : Component
    {
        /// <summary>
        /// Taken when the component is created, before Load replaces it, so that WhenDestroyed can
        /// put it back.
        /// </summary>
        private readonly Func<string, string> _before = Texts.Find;

        public void Load(string language)
        {
            var texts = Localization.Cov(File.ReadAllText($"{Machine.ContentFolder}/Language/{language}.txt"));
            // A key without a text stands for itself.
            Texts.Find = key => texts.GetValueOrDefault(key, key);
        }

        protected override void WhenDestroyed() => Texts.Find = _before;
    }

    /// <summary>Moves the camera as the gestures say.</summary>
    private sealed class Spectator : Component
    {
        public BattleView view = null!;

        private bool _isPanning;

        protected override void EachFrame()
        {
            // Decided only at the press: a drag that begins on a control never pans, even when the
            // pointer leaves it.
            if (Controls.Pressed(MouseButton.Left))
                _isPanning = !Overlays.PointerOverUi(Controls.MousePosition);
            var gestures = view.ScreenHandle;
            gestures.scale = true;
            gestures.drag = _isPanning && Controls.Held(MouseButton.Left);
            // Runs after both permissions are set and before SystemInput is read.
            gestures.HandlePc();
            if (SystemInput.sm)
                view.FreeCamera.ChangeMove(SystemInput.sx, SystemInput.sy);
            if (SystemInput.si != 0)
                view.FreeCamera.ChangeSize(-SystemInput.si);
            if (SystemInput.sr != 0)
                view.FreeCamera.ChangeRound(SystemInput.sr);
        }
    }
}
