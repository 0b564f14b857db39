/*
 * Shows one budget, read by the id in the address, and first settles whether loading, a failure, a
 * not-found panel or the budget itself is to be seen. The budget then goes down to a summary, its
 * periods and its alert rules, and the settings are mounted on demand. The settings depend on the
 * draft in the shared budget form, which BudgetView fills from the budget that was read, so the
 * draft must carry this budget's id before they may appear.
 */
import { Pencil } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link, useNavigate, useParams, useSearchParams } from 'react-router';
import { formatCurrency } from '#common/money.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { percentText } from '#common/percentText.ts';
import { errorKind } from '#page/api/errorKind.ts';
import { type Budget, BudgetService } from '#page/api/BudgetService.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useRead } from '#page/api/useRead.ts';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { RefreshFailure } from '#page/billParts/cards/RefreshFailure.tsx';
import { Button } from '#page/components/Button.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { NoValue } from '#page/components/NoValue.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { useToday } from '#page/components/useToday.ts';
import { labelled } from '#page/config/labelled.ts';
import { BudgetAlertRulesTable } from './alerts/BudgetAlertRulesTable.tsx';
import { BudgetStatusBadge } from './BudgetStatusBadge.tsx';
import { budgetKey } from './changeBudget.ts';
import { BudgetSettings } from './edit/BudgetSettings.tsx';
import { useBudgetForm } from './form/BudgetForm.tsx';
import { BudgetPeriods } from './periods/BudgetPeriods.tsx';
import { findCurrentBudgetPeriod, usageOf } from './spending.ts';
import { TargetTypeDisplay } from './TargetTypeDisplay.tsx';
import { UsageBar } from './UsageBar.tsx';

/** One budget: how far it has come, its months, and who hears of it. */
export function BudgetEditPage() {
  const { t } = useTranslation('budget');
  const { budgetId = '' } = useParams();
  const navigate = useNavigate();
  const read = useRead({
    queryKey: budgetKey(budgetId),
    // An answer without a budget becomes null, because a query function must not resolve to
    // undefined. Null then leads to the not-found panel below.
    queryFn: async () => requireQuerySuccess(await BudgetService.getBudget(budgetId)).data?.budget ?? null,
    // The count of failures starts at 0, so a failing read is tried again at most twice, three
    // attempts in all. Not-found is final and isn't retried, which would only delay its panel.
    retry: (count, error) => count < 2 && errorKind(error) !== 'not-found',
    // What is edited is as new as can be.
    refetchOnMount: 'always',
  });
  // Not-found is kept apart from other failures: it drops the budget even if an earlier answer is
  // at hand, while another failure leaves that earlier budget in view.
  const isMissing = errorKind(read.cause) === 'not-found';
  // One that was deleted while it is open isn't shown as it was.
  const budget = isMissing ? null : read.data;
  const kind = t('nav:budgets');
  useTabMeta({ title: kind, kind, fields: [] });
  // The last hook of the page: the early returns must stay below it, as React needs the same hooks
  // in the same order on each render. The last crumb is the id until there is a name.
  useShellBreadcrumb([t('nav:sectionCost'), { label: kind, to: '/budgets' }, budget?.name || budgetId]);

  if (read.loading) return <LoadingState label={t('common:state.loading')} />;
  // A failure takes the whole page only when there is no budget to show. It has to be checked
  // before the next branch, which would otherwise call a budget missing that merely couldn't be
  // read.
  if (read.cause && !isMissing && !budget) return <QueryErrorState error={read.cause} onRetry={read.refresh} />;
  // Reached after a not-found error and also after a successful answer that holds no budget.
  if (!budget) {
    return (
      <StatePanel
        kind="not-found"
        variant="page"
        title={t('budget.notFound')}
        description={
          <>
            {t('budget.notFoundMessage')}
            <span className="mt-1 block font-mono text-caption">{labelled(t('budget.budgetId'), budgetId)}</span>
          </>
        }
        action={
          <>
            <Button variant="outline" size="sm" onClick={() => void navigate(-1)}>
              {t('common:global.goBack')}
            </Button>
            <Button asChild size="sm">
              <Link to="/budgets">{t('budget.viewAllBudgets')}</Link>
            </Button>
          </>
        }
      />
    );
  }
  // If read.cause is set here, a budget is still at hand, so the failure is a notice above it with
  // a way to retry.
  return (
    <div className="flex flex-col gap-3">
      <RefreshFailure error={read.cause} onRetry={read.refresh} />
      <BudgetView budget={budget} />
    </div>
  );
}

/**
 * Kept apart from the page so that its state and effect start only once there is a budget. The
 * draft lives in the form context, but whether the settings are open is known only here.
 */
function BudgetView({ budget }: { budget: Budget }) {
  const { t } = useTranslation('budget');
  const [params] = useSearchParams();
  const { budgetData, dispatch } = useBudgetForm();
  // The query is read for the first render only: ?tab=basic opens the settings at once, and a
  // later change of the address neither opens nor shuts them.
  const [editing, setEditing] = useState(params.get('tab') === 'basic');
  // The settings work on a copy of their own until they are saved. An address may open them at once.
  const isCopied = budgetData.id === budget.id;
  // While the settings are shut, each newly read budget replaces the draft. While they are open on
  // this budget's copy, a new read leaves the draft alone, so typed values survive a refetch. If
  // the address opens them while the draft is still another budget's, the copy is made first and
  // the settings follow once the ids match. Closing runs this again, which drops edits that
  // weren't saved.
  useEffect(() => {
    if (!editing || !isCopied) dispatch({ type: 'setBudgetData', payload: budget });
  }, [budget, editing, isCopied, dispatch]);

  return (
    <div className="@container flex flex-col gap-3">
      <Summary budget={budget} onEdit={() => setEditing(true)} />
      <div className="grid items-start gap-3 *:min-w-0 @min-[1080px]:grid-cols-[3fr_2fr]">
        <Card title={t('budget.periods')}>
          <BudgetPeriods budget={budget} />
        </Card>
        <div className="@min-[1080px]:sticky @min-[1080px]:top-0">
          <Card title={t('budget.alertRules')}>
            <BudgetAlertRulesTable budgetId={budget.id} />
          </Card>
        </div>
      </div>
      {editing && isCopied && <BudgetSettings budget={budget} onClose={() => setEditing(false)} />}
    </div>
  );
}

/**
 * Pairs the budget's name and target with the use of its current period. Without such a period the
 * right half says so in words.
 */
function Summary({ budget, onEdit }: { budget: Budget; onEdit: () => void }) {
  const { t } = useTranslation('budget');
  const today = useToday();
  const current = findCurrentBudgetPeriod(budget.budgetPeriods, today);
  // Usage has three forms here: undefined shows the text for no current period, null shows a
  // placeholder in place of the figure, and a number is shown as a percentage.
  const usage = usageOf(budget, today);
  // Compared with null below and not tested for truth, as 0 is a real amount to be formatted while
  // null means there is none to show.
  const spent = budget.currentPeriodSpending;
  const periodType = budget.periodType || 'monthly';
  // An unknown usage leaves the bar empty through ?? 0, while the figure beside it shows no value.
  // At a usage of 120 the text still gets 120, but UsageBar stops at full width.
  return (
    <section className="grid gap-x-6 gap-y-4 rounded-card border border-border bg-card p-4 *:min-w-0 @min-[860px]:grid-cols-2">
      <div>
        <div className="flex flex-wrap items-center gap-2">
          <h2 title={budget.name} className="min-w-0 truncate text-title font-semibold">
            {budget.name}
          </h2>
          <BudgetStatusBadge usage={usage} />
          <Button variant="outline" size="sm" className="ml-auto" onClick={onEdit}>
            <Pencil aria-hidden />
            {t('budget.editSettings')}
          </Button>
        </div>
        <dl className="mt-3 flex flex-wrap gap-x-8 gap-y-3">
          <Meta label={t('budget.targetSettings')}>
            <TargetTypeDisplay budget={budget} />
          </Meta>
          <Meta label={t('budget.type')}>{t(`budget.${budget.type}`, { defaultValue: budget.type })}</Meta>
          <Meta label={t('budget.periodType')}>{t(`budget.period.${periodType}`)}</Meta>
        </dl>
      </div>
      {current && usage !== undefined ? (
        <div className="flex flex-col justify-center">
          <div className="tnum flex items-baseline justify-between gap-3">
            <span>
              <span className="text-[28px] leading-tight font-semibold tracking-[-0.02em]">
                {usage === null ? <NoValue /> : percentText(usage)}
              </span>
              <span className="ml-1.5 text-caption text-muted-foreground">{t('budget.percentUsed')}</span>
            </span>
            <span>
              <span className="font-medium">
                {spent === null ? <NoValue /> : <MoneyFigures text={formatCurrency(spent, current.currency)} />}
              </span>
              <span className="text-muted-foreground">{` / ${formatCurrency(current.amount, current.currency)}`}</span>
            </span>
          </div>
          <UsageBar usage={usage ?? 0} className="mt-2 h-1.5" />
        </div>
      ) : (
        <div className="flex items-center text-muted-foreground">{t('budget.noCurrentBudgetPeriod')}</div>
      )}
    </section>
  );
}

/**
 * The div keeps a term and its value together as one item when the row wraps; HTML allows such a
 * group inside a dl.
 */
function Meta({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="min-w-0">
      <dt className="text-[11px] tracking-wide text-muted-foreground uppercase">{label}</dt>
      <dd className="mt-1 font-semibold">{children}</dd>
    </div>
  );
}

/**
 * The title is both the heading and the section's accessible name. BudgetAlertRulesTable pulls its
 * toolbar up into this heading row by a fixed offset, so the h-10 here can't change without it.
 */
function Card({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title} className="rounded-card border border-border bg-card">
      <h3 className="flex h-10 items-center px-4 text-title font-semibold">{title}</h3>
      <div className="px-4 pb-4">{children}</div>
    </section>
  );
}
