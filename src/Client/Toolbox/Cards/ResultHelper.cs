/*
 * Fills a result panel from one bound object and then makes it visible. BindData hands each side's
 * part to ShowSide, which writes its name, score, model and finds, and derives win, loss or draw
 * from the success flag and the score. An empty object leaves the panel as it was. Back plays the
 * clip and reports a click.
 */
namespace Game.Scripts.Helper;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>The result of a match between two sides.</summary>
public class ResultHelper : NodeHelper
{
    public SceneObject? show;
    public ShowModel? self;
    public ShowModel? other;
    public SceneObject? win;
    public SceneObject? lose;

    /// <summary>The verdict.</summary>
    public Text? text;
    public Text? selfName;
    public Text? selfScore;
    public Text? otherName;
    public Text? otherScore;
    public RepeatHelper? selfRepeat;
    public RepeatHelper? otherRepeat;
    public SoundClip? clip;

    public override BindDataType bindDataType => BindDataType.Object;
    public override IEnumerable<NodeAction> Actions => [NodeAction.Click];

    public override void BindData(Json obj)
    {
        // There is no result yet.
        if (obj.Count == 0)
            return;
        ShowSide(obj["self"], selfName, selfScore, self, selfRepeat);
        ShowSide(obj["other"], otherName, otherScore, other, otherRepeat);
        var hasWon = obj["success"].Flag;
        // Without success the score decides: any value but zero, say -5, is a loss, and 0 is a
        // draw.
        var hasLost = !hasWon && obj["score"].Int != 0;
        win?.Active = hasWon;
        lose?.Active = hasLost;
        if (hasWon)
            text?.Content = Texts.Translate("胜");
        else
            text?.Content = hasLost ? Texts.Translate("负") : Texts.Translate("平");
        // Switched on last, when texts, models and verdict are already set.
        SceneObject.Active = true;
        show?.Active = true;
    }

    public void Back()
    {
        PlaySound(SoundType.None, clip);
        Click();
    }

    private static void ShowSide(Json side, Text? name, Text? score, ShowModel? model, RepeatHelper? finds)
    {
        name?.Content = side["name"].Text;
        score?.Content = side["score"].Text;
        model?.SetModel(side["entity"].Text);
        finds?.SetData(side["find"].Int);
    }
}
