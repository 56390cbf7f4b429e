namespace project.game;

using project.core.view;

// The game's guides. A step's key is the name of the widget that it points at: see docs/guides.md.
public static partial class Global
{
    /// <summary>Points a new player at the lessons.</summary>
    public const string LessonsGuide = "new-tip";

    /// <summary>The tour of the main menu.</summary>
    public const string TourGuide = "first-tip";

    /// <summary>The tour's stop at the button that spends gold on the commander's level.</summary>
    public const string UpgradeStop = "levelup-character";

    /// <summary>Points at the hero and the talents in the first battle that has them.</summary>
    public const string FirstBattleGuide = "first-battle";

    /// <summary>Shows "All-out attack" in a campaign battle that is nearly won, until the player has used it.</summary>
    public const string AllOutGuide = "all-out";

    public static string LessonGuide(int lessonId) => $"single-{lessonId}";

    public static void InitGuide()
    {
        GuideConfig.Register(LessonsGuide, GuideMode.Tip, [S("main-guide", "GUIDE_TIP_GUIDE")], persist: true);
        GuideConfig.GuideStepData[] tour =
        [
            S("main-character", "GUIDE_TIP_CHARACTER"),
            S("select-character", "GUIDE_TIP_SELECT_CHARACTER"),
            S(UpgradeStop, "GUIDE_TIP_LEVELUP_CHARACTER"),
            S("back-character", "GUIDE_TIP_BACK_CHARACTER"),
            S("back-character-list", "GUIDE_TIP_BACK_CHARACTER_LIST"),
            S("main-build", "GUIDE_TIP_BUILD"),
            S("main-single", "GUIDE_TIP_SINGLE"),
            S("main-challenge", "GUIDE_TIP_CHALLENGE"),
            S("main-workshop", "GUIDE_TIP_WORKSHOP"),
            S("main-online", "GUIDE_TIP_ONLINE"),
            S("main-task", "GUIDE_TIP_TASK"),
            S("main-achievement", "GUIDE_TIP_ACHIEVEMENT"),
            S("main-rank", "GUIDE_TIP_RANK"),
            S("main-start", "GUIDE_TIP_START"),
        ];
        GuideConfig.Register(TourGuide, GuideMode.Tip, tour, persist: true);

        // It has no target of its own: templates/Guide/FirstBattle.xml knows what matters at the moment.
        GuideConfig.Register(FirstBattleGuide, GuideMode.Tip, [S("", "")], persist: true);
        GuideConfig.Register(AllOutGuide, GuideMode.Tip, [S(AllOutGuide, "")], persist: true);

        Lesson(1, "selfBase", "GUIDE_UI_TOUCH");
        Lesson(2, "skillDrag", "GUIDE_UI_SKILL");
        Lesson(3, "selfBase", "GUIDE_UI_LEVELUP");
        Lesson(4, "deploy", "GUIDE_UI_DEPLOY");
        Lesson(5, "selfBase", "GUIDE_UI_INSTALL");
        Lesson(6, "itemHandle", "GUIDE_UI_TOOL");
        Lesson(7, "selectDeployRetain", "GUIDE_UI_DEPLOY_RETAIN");
        Lesson(8, "selectDeployNumber", "GUIDE_UI_DEPLOY_NUMBER");
        Lesson(9, "selectDeployTimer", "GUIDE_UI_DEPLOY_TIMER");
        Lesson(10, "chooseHandleModel", "GUIDE_UI_PATH");

        static void Lesson(int id, string target, string textKey) =>
            GuideConfig.Register(LessonGuide(id), GuideMode.Tip, [S(target, textKey)], persist: false);
    }

    private static GuideConfig.GuideStepData S(string key, string descKey) =>
        GuideConfig.Step(key, nameKey: "", descKey);
}
