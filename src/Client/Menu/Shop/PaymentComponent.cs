namespace project.core.component;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.core.view;

/// <param name="Insufficient">the premium currencies of which the player has too little</param>
public sealed record RechargeRequest(
    Json Consumes,
    List<(PaymentSettings.CurrencyEntry Entry, int Needed, int Held)> Insufficient
);

public sealed record ConfirmRequest(Json Consumes);

/// <summary>
/// Spends the player's currencies for one owner, who supplies the screens that top up a premium currency and that ask
/// before one is spent. A cost is [type, id, amount].
/// </summary>
public sealed class PaymentComponent
{
    /// <summary>Opens a screen, which must end by calling one of the two actions.</summary>
    public delegate void Hook<in TRequest>(TRequest request, Action onDone, Action onCancelled);

    public string Channel { get; set; } = PaymentTools.DefaultChannel;
    public Func<string>? ChannelResolver { get; set; }
    public Hook<RechargeRequest>? OnNeedRecharge { get; set; }
    public Hook<ConfirmRequest>? OnNeedConfirm { get; set; }

    /// <summary>A hook is open and has not answered yet.</summary>
    public bool IsBusy { get; private set; }

    public event Action? OnBusyChanged;

    public string ResolveChannel() => ChannelResolver?.Invoke() ?? Channel;

    /// <param name="sideEffect">what is bought; it runs together with the payment</param>
    /// <param name="onFail">gets the reason as a code, such as "not_enough"</param>
    public void Buy(Json? consumes, Action? sideEffect, Action? onSuccess, Action<string>? onFail)
    {
        Approve(consumes, Pay, onFail);

        void Pay()
        {
            if (consumes is not { Count: > 0 })
            {
                sideEffect?.Invoke();
                onSuccess?.Invoke();
            }
            else if (PaymentTools.Held is null)
            {
                onFail?.Invoke("no_manager");
            }
            else if (GameSingleManager.single.ConsumeAndChange([.. consumes.Select(ToTriple)], sideEffect))
            {
                onSuccess?.Invoke();
            }
            else
            {
                onFail?.Invoke("consume_failed");
            }
        }
    }

    /// <summary>
    /// The same up to the payment, which <paramref name="onApproved"/> makes: the player has the money and agrees.
    /// </summary>
    public void Approve(Json? consumes, Action onApproved, Action<string>? onFail)
    {
        if (IsBusy)
        {
            onFail?.Invoke("busy");
        }
        else if (consumes is not { Count: > 0 } costs)
        {
            onApproved();
        }
        else if (PaymentTools.FindInsufficientPremium(costs) is { Count: > 0 } shortfalls)
        {
            Recharge(new RechargeRequest(costs, shortfalls), onApproved, onFail);
        }
        else if (PaymentTools.FindInsufficientNormal(costs) is [var lacking, ..])
        {
            Toast.Warn(Texts.Translate("{0} 不足", NameOf(lacking.Type, lacking.Id)));
            onFail?.Invoke("not_enough");
        }
        else if (OnNeedConfirm is { } confirm && PaymentTools.ContainsNeedConfirm(costs))
        {
            Ask(confirm, new ConfirmRequest(costs), onApproved, () => onFail?.Invoke("user_cancelled"));
        }
        else
        {
            onApproved();
        }
    }

    private void Recharge(RechargeRequest request, Action pay, Action<string>? onFail)
    {
        if (OnNeedRecharge is null)
        {
            LogTools.Error("[Payment] OnNeedRecharge 未注入,premium 货币不足无法拉起充值");
            onFail?.Invoke("no_recharge_handler");
            return;
        }
        Ask(OnNeedRecharge, request, pay, () => onFail?.Invoke("recharge_cancelled"));
    }

    /// <summary>Only a hook's first answer counts: a second one would take the price again.</summary>
    private void Ask<TRequest>(Hook<TRequest> hook, TRequest request, Action onDone, Action onCancelled)
    {
        var isAnswered = false;
        SetBusy(true);
        hook(request, () => Answer(onDone), () => Answer(onCancelled));

        void Answer(Action then)
        {
            if (isAnswered)
                return;
            isAnswered = true;
            SetBusy(false);
            then();
        }
    }

    private void SetBusy(bool busy)
    {
        IsBusy = busy;
        OnBusyChanged?.Invoke();
    }

    private static object? ToTriple(Json cost) => new object?[] { cost[0].Text, cost[1].Int, cost[2].Int };

    private static string NameOf(string type, int id) =>
        PaymentTools.GetEntry(type, id) is { DisplayName: { Length: > 0 } name } ? ViewTools.L(name) : $"{type}#{id}";
}
