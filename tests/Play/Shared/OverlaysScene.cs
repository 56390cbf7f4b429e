namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.core.view.elements;
using project.game.view;

/// <summary>
/// Everything that puts itself on the topmost document: toasts, notices, questions, chat and loading veils.
/// </summary>
public sealed class OverlaysScene : ViewScene
{
    private readonly List<string> _answers = [];

    protected override DocumentTemplate DefaultView => GalleryView.Template();

    protected override void Build()
    {
        base.Build();
        GalleryView.Offer("toast", () => Toast.Info("保存成功"));
        GalleryView.Offer("warning", () => Toast.Warn("操作太快了！请稍等！"));
        GalleryView.Offer("error", () => Toast.Error("保存失败"));
        GalleryView.Offer("notice", () => Notify.Show("解锁成功！"));
        GalleryView.Offer("tip", () => Notify.ShowPersistent("START_NO_NETWORK"));
        GalleryView.Offer(
            "question",
            () => ConfirmDialog.Show("注销确认标题", "注销确认描述", yes => _answers.Add($"{yes}"))
        );
        GalleryView.Offer(
            "alert",
            () => ConfirmDialog.Alert("方案已满标题", "方案已满描述", () => _answers.Add("read"))
        );
        GalleryView.Offer(
            "forced",
            () => ConfirmDialog.Force("其他地方登陆标题", "其他地方登陆描述", () => _answers.Add("forced"))
        );
        GalleryView.Offer("chat", () => ChatView.Show(key => ChatMessage.Show("Mara", key, identity: 3)));
        GalleryView.Offer("burst", () => ParticleBurst.Spawn(Root, 960, 400));
        GalleryView.Offer(
            "loading",
            () => ForAWhile(() => LoadingOverlay.SetProgress(0.4f, "LOADING"), LoadingOverlay.Hide)
        );
        GalleryView.Offer(
            "catch up",
            () => ForAWhile(() => ReplayLoadingOverlay.Show(1200, () => { }), ReplayLoadingOverlay.Hide)
        );
    }

    private static void ForAWhile(Action show, Action hide)
    {
        show();
        Root.After(3000, hide);
    }

    [Theory]
    [InlineData("toast", false)]
    [InlineData("warning", true)]
    [InlineData("error", true)]
    public void OnlyARefusalIsHeard(string button, bool isHeard)
    {
        Open(English);
        // Effects are muted in the program's first second.
        Run(1.1f);
        Click(button);
        var effects = GameCenter.single.SceneObject.FindAll<SoundSource>().Single(source => !source.IsLooping);
        Assert.Equal(isHeard, effects.IsPlaying);
    }

    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void AQuestionIsAnsweredOnceByEachOfItsControls(string language)
    {
        Open(language);
        Action[] answers =
        [
            () => Click("BTN_CONFIRM"),
            () => Click("BTN_CANCEL"),
            () => Click(Shown("btn-close")),
            ClickBeside,
        ];
        foreach (var answer in answers)
        {
            Click("question");
            Settle();
            answer();
            Assert.Null(Root.Find<ConfirmDialog>());
        }
        Assert.Equal(["True", "False", "False", "False"], _answers);

        Click("question");
        Look("question");
        ConfirmDialog.Show("提示", "已保存", _ => ConfirmDialog.Alert("提示", "已删除"));
        // The player was about to answer the question that stood here before.
        Click("BTN_CONFIRM");
        Saying("已保存");
        Run(1);
        Click("BTN_CONFIRM");
        Saying("已删除");
        Assert.Equal(4, _answers.Count);
    }

    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void AnAlertCanBeDismissedButAForcedNoticeStays(string language)
    {
        Open(language);
        Click("alert");
        Look("alert");
        Assert.Empty(AllShown("btn-cancel"));
        ClickBeside();
        Assert.Empty(_answers);

        Click("forced");
        Look("forced");
        Assert.Empty(AllShown("btn-close"));
        ClickBeside();
        ConfirmDialog.Show("提示", "已保存", null);
        Click("BTN_CONFIRM");
        Click("BTN_CONFIRM");
        Assert.Equal(["forced", "forced"], _answers);
        Saying("其他地方登陆描述");
    }

    [Fact]
    public void ToastsOfOneMomentStandAboveEachOther()
    {
        Open(English);
        Toast.Info(string.Join(' ', Enumerable.Repeat("A message that needs two lines.", 5)));
        Toast.Warn("Second");
        Run(0.7f);
        Toast.Error("Third");

        for (var look = 0; look < 8; look++)
        {
            Run(0.2f);
            var boxes = AllShown("toast").ConvertAll(toast => toast.WorldRect);
            Assert.Equal(3, boxes.Count);
            Assert.All(boxes.Zip(boxes.Skip(1)), pair => Assert.True(pair.First.Bottom < pair.Second.Top));
        }
    }

    [Fact]
    public void TriflesDoNotPushAWarningAwayAndItLeavesInTime()
    {
        Open(English);
        Toast.Warn("BATTLE_CAPITAL_DANGER");
        for (var i = 0; i < 20; i++)
        {
            Toast.Info($"{i}");
            Run(0.2f);
            Assert.InRange(AllShown("toast").Count, 1, 3);
            Saying($"{i}", AllShown("toast")[^1]);
            if (i == 4)
                Saying("BATTLE_CAPITAL_DANGER");
        }
        Assert.Empty(AllShown("toast--warn"));
    }

    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void ToastsAndNoticesLetClicksThroughAndLeaveByThemselves(string language)
    {
        Open(language);
        Click("tip");
        Click("notice");
        Click("warning");
        Look("messages");
        Assert.DoesNotContain(
            Panel.Pick(Panel.FromScreen(Middle(Shown("toast"))))!.SelfAndAncestors(),
            e => e is Toast or Notify
        );
        Run(3);
        var tip = Assert.Single(Root.FindAll<Notify>());

        Notify.ShowPersistent("START_NEW_VERSION");
        Saying("START_NEW_VERSION", tip);
        Notify.DismissPersistent();
        Click("burst");
        Assert.Equal(6, AllShown("particle-burst-dot").Count);
        Run(3);
        Assert.Single(Root.Children);
    }

    [Fact]
    public void TheTextOfAMapsAuthorCannotCoverTheScreen()
    {
        Open(English);
        Notify.Show("<size=999>MMMM</size>");
        Run(1);
        var label = Assert.Single(Root.FindAll<Notify>()).Find<GameLabel>()!;
        Assert.InRange(label.WorldRect.Height, 1, 100);

        for (var i = 0; i < 100; i++)
            Notify.Show($"{i}");
        Assert.Equal(["97", "98", "99"], Root.FindAll<Notify>().Select(notice => notice.Find<GameLabel>()!.text));
    }

    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void AChosenPhraseCrossesTheScreenOnce(string language)
    {
        // A player's name is shown as it is, also when it looks like a key.
        AllowLayoutFault(">BTN_CONFIRM");
        Open(language);
        Click("chat");
        Look("chat");
        Assert.True(SystemInput.dialogOpen, "The keys would move the battle behind the panel.");
        var help = Middle(Saying("CHAT_HELP"));
        Click(help);
        Click(help);
        Settle();
        Assert.Null(Root.Find<ChatView>());
        Assert.False(SystemInput.dialogOpen);
        var message = Assert.Single(Root.FindAll<ChatMessage>());
        Saying("CHAT_HELP", message);

        ChatMessage.Show("<size=200>BTN_CONFIRM", "CHAT_GG", identity: 2);
        Run(3);
        Look("chat-line");
        var name = Saying(Localization.Pair("Mara", ""));
        Assert.Equal(name.Height, Saying(Localization.Pair("<size=200>BTN_CONFIRM", "")).Height);
        Run(7);
        Assert.Null(message.Panel);
        ChatMessage.ClearAll();
        Assert.Single(Root.Children);
    }

    /// <summary>Nobody can hide the others' battle behind his words.</summary>
    [Fact]
    public void OnlyAPlayersLatestPhrasesStay()
    {
        Open(English);
        ChatMessage.Show("Mara", "CHAT_HELP", identity: 3);
        for (var line = 1; line <= 40; line++)
            ChatMessage.Show("Ben", $"line {line}", identity: 2);
        Run(1);
        Assert.Equal(8, Root.FindAll<ChatMessage>().Count);
        Saying("CHAT_HELP");
        Saying("line 34");
    }

    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void LoadingVeilsTakeThePointerAndShowTheirProgress(string language)
    {
        Open(language);
        Click("loading");
        LoadingOverlay.Show("");
        Look("loading");
        Saying("LOADING");
        Assert.Equal(0.4f * 360, Shown("loading-bar-fill").Width, 1f);
        Click("toast");
        Assert.Empty(AllShown("toast"));
        Assert.True(SystemInput.dialogOpen);
        LoadingOverlay.Hide();
        Assert.False(SystemInput.dialogOpen);

        Click("catch up");
        Saying("0 / 1200  (0%)");
        ReplayLoadingOverlay.SetProgress(0.625f, 750, 1200);
        Look("catching-up");
        Saying("750 / 1200  (62%)");
    }

    [Fact]
    public void NoOrderOfShowingHidingAndChangingSceneLeavesADialogCounted()
    {
        Open(Chinese);
        var ownDialogs = 0;
        Action[] steps =
        [
            () => LoadingOverlay.Show("加载中"),
            LoadingOverlay.Hide,
            () => ReplayLoadingOverlay.Show(100, () => { }),
            ReplayLoadingOverlay.Hide,
            () => Overlay.Show(0.7f),
            Overlay.Hide,
            () => Overlay.FadeOut(100),
            () => Stage.Step(0.06f),
            () =>
            {
                ViewRoot.OpenDialog();
                ownDialogs++;
            },
            () =>
            {
                Scenes.Find<ViewRoot>()!.SceneObject.DestroyNow();
                AddViewRoot();
                ownDialogs = 0;
            },
        ];
        Stage.IsSeen = false;
        var random = new Random(30);
        for (var i = 0; i < 3000; i++)
        {
            var step = random.Next(steps.Length);
            steps[step]();
            if (step == 0)
                Assert.NotNull(Root.Find<LoadingOverlay>());
            var isBlocked = Root.FindAll<BlockingOverlay>().Exists(overlay => overlay.TakesPointer);
            Assert.True(
                SystemInput.dialogOpen == (isBlocked || ownDialogs > 0),
                $"wrong after step {i}, of kind {step}"
            );
        }
        Scenes.Find<ViewRoot>()!.SceneObject.DestroyNow();
        Assert.False(SystemInput.dialogOpen);
    }
}
