namespace Hexmarch.Tests;

using Kiv;
using Kiv.Ashwyrm;

/// <summary>
/// What goes over the wire is what a real backend has to understand, whatever the development servers accept.
/// </summary>
public sealed class RequestFormTests : BackendTest
{
    private const string Custom = "/workshop/map/custom";

    private static readonly Json Meta = J("{'a':1}");
    private static readonly Json Tags = J("[1,10]");

    [Fact]
    public void EveryRequestHasItsMethodPathAndBody()
    {
        Form[] forms =
        [
            new(() => Auth.GetLoginCode(), "GET /auth/loginCode"),
            new(() => Auth.ChangeInfo("Ann", "a"), "POST /auth/changeNickName", "{'nickName':'Ann','avatar':'a'}"),
            new(() => Auth.accessToken("quarn", ""), "POST /auth/accessToken", "{'namespace':'quarn','mode':''}"),
            new(() => Auth.ClientServerToken("n"), "POST /auth/clientServer", "{'namespace':'n'}", HasToken: false),
            new(() => Auth.UpdateUserData(Meta), "POST /auth/updateUserData", "{'dir':'record','data':{'a':1}}"),
            new(
                () => Auth.UpdateUserPreference(J("{'title':2,'a':'b'}")),
                "POST /auth/preference",
                "{'value':['title',2,'a','b']}"
            ),
            new(() => Analytics.ReportEvent("e"), "POST /analytics/report", "{'event_type':'e'}"),
            new(
                () => Analytics.ReportBatch(Json.List().Add(Analytics.NewBatchEvent("e", Meta))),
                "POST /analytics/batch",
                "{'events':[{'event_type':'e','meta':{'a':1}}]}"
            ),
            new(
                () => Analytics.ReportActivity("n", 2),
                "POST /analytics/activity",
                "{'activity_name':'n','step':2,'step_label':''}"
            ),
            new(() => Announcement.GetList(null, null), "GET /announcement/list", HasToken: false),
            new(() => Announcement.GetDetail(4, null), "GET /announcement/4", HasToken: false),
            new(() => Announcement.GetCampaignList(2, null), "GET /campaign/list?type=2&v=1&", HasToken: false),
            new(() => Config.Get(null), "GET /wxmini/config"),
            new(
                () => Economy.Report("a", null, 7, null, (Json)"k"),
                "POST /economy/report",
                "{'action':'a','params':['7','','k'],'changes':null}"
            ),
            new(() => Event.Trigger("e", "a&b", Meta, null), "GET /workshop/event/trigger/e?id=a%26b&meta=&"),
            new(() => Event.Unique("e", "1", Meta, null), "GET /workshop/event/unique/e?id=1&meta=&"),
            new(
                () => Map.CustomCreate("t", "d", "y", "c", Meta, null, "v", null),
                $"POST {Custom}",
                "{'title':'t','type':'y','classes':'c','desc':'d','app_version':'v','data':{'a':1}}"
            ),
            new(() => Map.CustomConfirm("7", null), $"POST {Custom}/7/confirm", "{}"),
            new(
                () => Map.CustomUpdate("7", "t", "d", Meta, Tags, "v", true, null),
                $"POST {Custom}/7",
                "{'title':'t','desc':'d','tags':[1,10],'app_version':'v','data':{'a':1},'resetLeaderboard':true}"
            ),
            new(() => Map.CustomSave("7", "t", "d", null), $"POST {Custom}/7/base", "{'title':'t','desc':'d'}"),
            new(
                () => Map.UpdateMap("7", Tags, Meta, null),
                $"POST {Custom}/7/super",
                "{'tags':[1,10],'meta':{'a':1}}",
                HasToken: false
            ),
            new(() => Map.CustomDelete("7", null), $"DELETE {Custom}/7", "{}"),
            new(
                () => Map.CustomList("c", "", false, true, false, false, false, false, Tags, 1, 9, null),
                $"GET {Custom}/list?classes=c&type=&news=False&hot=True&my=False&collect=False&recommend=False&follow=False&tags=1&tags=10&page=1&size=9&"
            ),
            new(
                () => Map.CustomListByType("daily", "c", "y", 1, 9, null),
                $"GET {Custom}/list?list_type=daily&classes=c&type=y&page=1&size=9&"
            ),
            new(
                () => Map.CustomSearch("a 桥", "", "", 1, 9, null),
                $"GET {Custom}/list?keyword=a%20%E6%A1%A5&classes=&type=&page=1&size=9&"
            ),
            new(() => Map.CustomLike("7", "do", null), $"PUT {Custom}/7/like", "{'action':'do'}"),
            new(() => Map.CustomCollect("7", "undo", null), $"PUT {Custom}/7/collect", "{'action':'undo'}"),
            new(() => Map.Feedback("7", Tags, null), $"POST {Custom}/7/feedback", "{'answer':[1,10]}"),
            new(
                () => Map.SaveCustomRecord("7", "r", "end", Meta, null),
                $"PUT {Custom}/7/record",
                "{'meta':{'a':1},'room':'r','event':'end'}"
            ),
            new(
                () => Map.Event("endless", "2", "battle", Meta, null),
                "PUT /workshop/map/endless/2/event",
                "{'meta':{'a':1},'event':'battle'}"
            ),
            new(() => Follow.List(1, 9, null), "GET /workshop/follow/list?page=1&size=9&"),
            new(
                () => Leaderboard.List("k", 9, null),
                "GET /workshop/leaderboard/k/rank?fields=nick_name%2Cid%2Ccountry%2Ctitle%2Cavatar&limit=9&start=0&"
            ),
            new(
                () => Pay.CreateOrder("c", "p", null, 6, scene: "s"),
                "POST /pay/order/create",
                "{'channel':'c','channel_product_id':'p','price_currency':'','price_amount':6,'scene':'s'}"
            ),
            new(
                () => Pay.FinishPay("c", "t", new Dictionary<string, string> { ["x"] = "1", ["channel"] = "d" }),
                "POST /pay/finish",
                "{'channel':'d','token':'t','x':'1'}"
            ),
            new(
                () => Pay.ListProducts(Pay.GetChannelString(PayChannel.AppleIap)),
                "GET /pay/products?channel=apple_iap&"
            ),
            new(() => Pay.PayInTestStore("o"), "POST /pay/test_store", "{'order_id':'o'}"),
            new(() => Pay.GetPurse(), "GET /pay/purse"),
            new(() => Shop.Catalog("s"), "POST /shop/catalog", "{'slot':'s'}"),
            new(
                () => Shop.BuyIntent("p", "c", "m"),
                "POST /shop/buy_intent",
                "{'product_id':'p','channel':'c','payment_method':'m'}"
            ),
            new(
                () => Shop.Buy("p", "m", 5),
                "POST /shop/buy",
                "{'product_id':'p','payment_method':'m','triggered_by_pay_id':5}"
            ),
            new(() => Shop.AdComplete("p", "a"), "POST /shop/ad_complete", "{'product_id':'p','ad_platform':'a'}"),
        ];
        LogIn();

        foreach (var form in forms)
        {
            var request = Send(form.Send);
            Assert.Equal(form.Line.Replace(" /", " /api/"), $"{request.Method} {request.Target}");
            Assert.Equal(form.Body.Replace('\'', '"'), request.Body);
            Assert.Equal((form.Line, form.HasToken ? Auth.SessionToken : null), (form.Line, request.Header("token")));
        }
    }

    [Fact]
    public void ALoginDescribesTheDeviceAfterItsOwnFields()
    {
        Analytics.SetChannel("Desktop");
        var body = Json.Parse(Send(() => Auth.Oauth("c", "code", "state")).Body);
        Analytics.SetChannel(null);

        Assert.Equal(
            ["channel", "code", "state", "device_id", "os_type", "os_version", "client_version", "channel_code"],
            body.Keys
        );
        Assert.Equal((Machine.DeviceId, "Desktop"), (body["device_id"].Text, body["channel_code"].Text));
    }

    [Theory]
    [InlineData("../../pay/x", "..%2F..%2Fpay%2Fx")]
    [InlineData("a?b#c", "a%3Fb%23c")]
    [InlineData("..", "%252E%252E")]
    [InlineData("A-12_x", "A-12_x")]
    public void AValueInAPathStaysOneSegment(string value, string segment)
    {
        (Action Send, string Path)[] requests =
        [
            (() => RedemptionCode.Valid(value, null), "/workshop/redemption_code/*/valid"),
            (() => Map.GetCustomRecord(value, null), $"{Custom}/*"),
            (() => Map.Event(value, value, "battle", Meta, null), "/workshop/map/*/*/event"),
            (() => Event.Trigger(value, "1", Meta, null), "/workshop/event/trigger/*"),
            (() => User.Detail(value, null), "/workshop/user/*"),
            (() => Follow.Do(value, "do", null), "/workshop/follow/*"),
            (() => Leaderboard.List(value, 1, null), "/workshop/leaderboard/*/rank"),
            (() => Pay.GetOrder(value), "/pay/order/*"),
        ];
        LogIn();

        foreach (var (send, path) in requests)
            Assert.Equal("/api" + path.Replace("*", segment), Send(send).Target.Split('?')[0]);
    }

    [Fact]
    public void WhileLoggedOutReportsAndBoardsSendNothing()
    {
        Analytics.ReportEvent("e");
        Analytics.ReportBatch(Tags);
        Analytics.ReportActivity("a", 1);
        Economy.Report("a", null);
        Event.Trigger("e", "1", Meta, null);
        Leaderboard.List("k", 1, null);
        Trophy.All(null);
        RedemptionCode.Valid("c", null);

        Assert.Equal("AUTH_ERROR", Refused(done => Follow.Do("1", "do", done)));
        Assert.Equal("", Assert.Single(Seen).Header("token"));
    }

    [Theory]
    [InlineData("{'status':200,'order_id':'B2','result':{'order_id':'A1'}}", "A1", "")]
    [InlineData("{'status':200,'order_id':'B2'}", "B2", "")]
    [InlineData("{'status':200}", "", "未知错误")]
    [InlineData("{'status':200,'message':''}", "", "未知错误")]
    [InlineData("{'status':400,'message':'closed','order_id':'B2'}", "", "closed")]
    public void AnOrderWithoutAnIdIsAnError(string reply, string orderId, string error)
    {
        Script(Reply(J(reply).ToString()));
        Assert.Equal((orderId, error), Await(() => Pay.CreateOrder("c", "p", "EUR", 1)));
    }

    [Fact]
    public void ShopRecordsAreReadLeniently()
    {
        var result = J(
            """
            {'products': [5, {'product_id':'a'},
                          {'gold_price':'30','on_sale':false,'tags':['x',{}],'sale_end_time':'2026-01-31T16:00:00Z'}],
             'rewards': [5, {'type':'user','key':1,'value':20}],
             'shortage': 4,
             'recommended_pack': {'base_rewards':[5,{'value':60}],'display_name_i18n':{'en':'Pouch'}}}
            """
        );
        Script([.. Enumerable.Repeat(Reply($$"""{"status":200,"result":{{result}}}"""), 4)]);

        var products = Await(() => Shop.Catalog("main")).Value!;
        Assert.Equal([true, false], products.Select(product => product.OnSale));
        Assert.Null(products[0].Tags);
        Assert.Equal(["x", ""], products[1].Tags!);
        Assert.Equal(30, products[1].GoldPrice);
        Assert.Equal(new DateTime(2026, 1, 31, 16, 0, 0, DateTimeKind.Utc).ToLocalTime(), products[1].SaleEndTime);

        Assert.Equal([new("", "", 0, ""), new("user", "1", 20, "")], Await(() => Shop.Buy("a", "gold")).Value!);
        Assert.Empty(Await(() => Pay.ListProducts("c")).Value!);

        var intent = Await(() => Shop.BuyIntent("a", "c", "gold")).Value!;
        Assert.Equal(4, intent.Shortage);
        Assert.Equal(60, Assert.Single(intent.RecommendedPack!.BaseRewards).Value);
        Assert.Equal("Pouch", intent.RecommendedPack.DisplayNameI18n["en"]);
    }

    /// <summary>Returns the request as it arrived, once all of its answer has left the server.</summary>
    private SeenRequest Send(Action send)
    {
        var answered = new TaskCompletionSource();
        Script(async http =>
        {
            await Reply("""{"status":200}""")(http);
            await http.Response.CompleteAsync();
            answered.SetResult();
        });
        Host.Run(send, () => answered.Task.IsCompleted);
        return Seen[^1];
    }

    private sealed record Form(Action Send, string Line, string Body = "", bool HasToken = true);
}
