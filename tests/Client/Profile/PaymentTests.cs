namespace Hexmarch.Tests.Profile;

using project.core.component;

public sealed class PaymentTests : ProfileTest
{
    private const int DiamondId = 2;

    private readonly PaymentComponent _payment;
    private readonly List<string> _events = [];

    public PaymentTests()
    {
        Profile.OnInit();
        _payment = new();
    }

    public enum Answer
    {
        NoScreen,
        Yes,
        No,
        TopsUp,
    }

    public override void Dispose()
    {
        Profile.OnDestroy();
        base.Dispose();
    }

    [Theory]
    [InlineData("[]", Answer.NoScreen, "bought done", 9999, 5)]
    [InlineData("""[["user",1,999]]""", Answer.No, "bought done", 9000, 5)]
    [InlineData("""[["user",1,10000]]""", Answer.Yes, "not_enough", 9999, 5)]
    [InlineData("""[["user",2,3]]""", Answer.NoScreen, "bought done", 9999, 2)]
    [InlineData("""[["user",2,3]]""", Answer.Yes, "confirm bought done", 9999, 2)]
    [InlineData("""[["user",2,3]]""", Answer.No, "confirm user_cancelled", 9999, 5)]
    [InlineData("""[["user",2,8]]""", Answer.NoScreen, "no_recharge_handler", 9999, 5)]
    [InlineData("""[["user",2,8]]""", Answer.No, "recharge recharge_cancelled", 9999, 5)]
    [InlineData("""[["user",2,8]]""", Answer.Yes, "recharge consume_failed", 9999, 5)]
    [InlineData("""[["user",2,8]]""", Answer.TopsUp, "recharge bought done", 9999, 7)]
    [InlineData("""[["user",1,10000],["user",2,8]]""", Answer.TopsUp, "recharge consume_failed", 9999, 15)]
    public void APriceIsTakenWholeOrNotAtAll(string price, Answer answer, string events, int gold, int diamonds)
    {
        Profile.SetUserAttr(DiamondId, 5);
        if (answer != Answer.NoScreen)
        {
            _payment.OnNeedConfirm = (_, yes, no) => Reply("confirm", yes, no);
            _payment.OnNeedRecharge = (_, yes, no) => Reply("recharge", yes, no);
        }

        Buy(price);

        Assert.Equal(events, string.Join(' ', _events));
        Assert.Equal((gold, diamonds), (Gold, Profile.GetUserAttr(DiamondId)));
        Assert.False(_payment.IsBusy);

        void Reply(string screen, Action yes, Action no)
        {
            _events.Add(screen);
            if (answer == Answer.TopsUp)
                Profile.SetUserAttr(DiamondId, 15);
            (answer == Answer.No ? no : yes)();
        }
    }

    [Fact]
    public void AnOpenQuestionKeepsOtherPurchasesOutAndIsPaidOnce()
    {
        Profile.SetUserAttr(DiamondId, 10);
        Action confirm = null!;
        _payment.OnNeedConfirm = (_, yes, _) => confirm = yes;
        _payment.OnBusyChanged += () => _events.Add(_payment.IsBusy ? "waits" : "free");

        Buy("""[["user",2,3]]""");
        Buy("""[["user",1,1]]""");
        confirm();
        confirm();

        Assert.Equal("waits busy free bought done", string.Join(' ', _events));
        Assert.Equal((StartGold, 7), (Gold, Profile.GetUserAttr(DiamondId)));
    }

    [Fact]
    public void WithoutAProfileOnlyWhatIsFreeCanBeHad()
    {
        Profile.OnDestroy();

        Buy("""[["user",1,1]]""");
        Buy("[]");

        Assert.Equal("no_manager bought done", string.Join(' ', _events));
        Assert.Equal(StartGold, Gold);
    }

    private void Buy(string price) =>
        _payment.Buy(Json.Parse(price), () => _events.Add("bought"), () => _events.Add("done"), _events.Add);
}
