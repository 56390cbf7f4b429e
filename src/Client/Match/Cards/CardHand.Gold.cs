namespace project.game.view;

using System.Numerics;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.core.view.elements;

// What the hand shows when gold comes and goes, and when the match doubles it.
public sealed partial class CardHand
{
    private const int GoldChangeMs = 800;
    private const float GoldChangeRise = 60;
    private const int CoinBounceMs = 400;
    private const int SparkleMs = 1500;
    private const int CoinStars = 8;

    private static readonly Keyframes CoinBounce = new((0, 1), (0.25f, 1.4f), (0.5f, 0.85f), (0.75f, 1.15f), (1, 1));
    private static readonly Keyframes Glow = new((0, 0.3f), (0.5f, 0.8f), (1, 0.3f));
    private static readonly Keyframes StarFade = new((0, 0), (0.3f, 0.8f), (0.7f, 0.8f), (1, 0));

    /// <summary>An emblem pops up and flies into the coin, which sparkles for the rest of the match.</summary>
    public void TriggerDoubleGold()
    {
        if (!(_coinIcon.Width > 0))
        {
            NextTick(TriggerDoubleGold);
            return;
        }
        // Inside the HUD, so that it does not stay behind when the HUD goes in mid-flight.
        var emblem = DragLayer.Append("cr-double-fly");
        emblem.Append("cr-double-fly-icon");
        var caption = emblem.Append(new GameLabel("CARD_DOUBLE_GOLD"), "cr-double-fly-text");
        emblem.IgnorePointer();
        emblem.Style.Opacity = 0;
        ViewTools.Play(SoundType.BuffGet);

        var start = DragLayer.Size * EmblemFlight.Origin;
        emblem.Fly(
            elapsed =>
            {
                var flown = EmblemFlight.Progress(elapsed);
                caption.IsDisplayed = flown == 0;
                emblem.MoveTo(Vector2.Lerp(start, _coinIcon.CentreIn(DragLayer), flown));
                emblem.Style.Scale = new Vector2(EmblemFlight.PopScale(elapsed) - flown / 2);
                emblem.Style.Opacity = Math.Min(1, 3 * elapsed / EmblemFlight.PopTime);
            },
            () =>
            {
                emblem.Remove();
                ShowDoubledGold();
            }
        );
    }

    private void ShowDoubledGold()
    {
        ViewTools.Play(SoundType.BuffImpact);
        CoinBounce.Bounce(_coinIcon, CoinBounceMs);
        var coin = _coinIcon.CentreIn(DragLayer);
        ParticleBurst.Spawn(DragLayer, coin.X, coin.Y);

        var glow = new Element { Class = "cr-coin-glow", TakesPointer = false };
        _goldRow.Insert(0, glow);
        Sparkle(glow, delay: 0, phase => glow.Style.Opacity = Glow.At(phase));
        SpawnCoinStars(_goldRow);
        _doubleLabel.AddClass("cr-double-label--active");
    }

    private void SpawnGoldChange(int diff)
    {
        var label = diff >= 1 ? new GameLabel($"+{diff}") : new GameLabel($"{diff}");
        _goldRow.Append(label, diff >= 1 ? "cr-gold-change cr-gold-change--up" : "cr-gold-change cr-gold-change--down");
        label.IgnorePointer();
        label.Animate(
            0,
            1,
            GoldChangeMs,
            phase =>
            {
                label.Style.Translate = (0, -GoldChangeRise * phase);
                label.Style.Opacity = 1 - phase;
            },
            EaseType.linear,
            label.Remove
        );
    }

    private static void SpawnCoinStars(Element parent)
    {
        for (var i = 0; i < CoinStars; i++)
        {
            var angle = Random.Shared.NextSingle() * MathF.Tau;
            var path = new Vector2(MathF.Cos(angle), MathF.Sin(angle)) * Random.Shared.Next(40, 91);
            var star = parent.Append(new Element { TakesPointer = false }, "cr-coin-star");
            star.Style.Width = star.Style.Height = (float)Random.Shared.Next(25, 46);
            star.Style.Opacity = 0;
            Sparkle(
                star,
                delay: Random.Shared.Next(0, 301),
                phase =>
                {
                    star.Style.Translate = (path.X * phase, path.Y * phase);
                    star.Style.Opacity = StarFade.At(phase);
                    star.Style.Scale = new Vector2(1 - 0.7f * phase);
                }
            );
        }
    }

    /// <summary>Runs through the phases again and again, for as long as the element is shown.</summary>
    private static void Sparkle(Element element, int delay, Action<float> show)
    {
        var elapsed = 0;
        element.Every(
            ViewTools.TickInterval,
            () =>
            {
                elapsed = (elapsed + ViewTools.TickInterval) % SparkleMs;
                show((float)elapsed / SparkleMs);
            },
            after: delay
        );
    }
}
