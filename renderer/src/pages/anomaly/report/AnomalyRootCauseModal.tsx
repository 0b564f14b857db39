/*
 * Shows the root-cause report of one flagged day in a dialog. The answer comes from the context's
 * own loader if it has one, else from the account's request, and only while the dialog is open. A
 * structured report goes to `NativeReport`; failing that, a text answer is shown in a sandboxed
 * frame, and failing both, the error or a note that there is nothing to show.
 */
import { TriangleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { AnomalyCauseAnswer } from '#page/api/anomalySubscription.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { Button } from '#page/components/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import type { AnomalyBill } from '../days/buildAnomalyExtData.ts';
import type { AnomalyCauseContext } from './AnomalyCauseContext.ts';
import { NativeReport } from './NativeReport.tsx';

interface AnomalyRootCauseModalProps {
  open: boolean;
  /** The day in question. */
  anomaly: Pick<AnomalyBill, 'timestamp' | 'name'> | null | undefined;
  ctx: AnomalyCauseContext;
  onClose: () => void;
  /**
   * Offered only beside a structured report; without this handler the button is left out.
   */
  onViewDetail?: (() => void) | undefined;
}

/** Why a day was flagged. */
export function AnomalyRootCauseModal({ open, anomaly, ctx, onClose, onViewDetail }: AnomalyRootCauseModalProps) {
  const { t } = useTranslation('bills');
  // The hook has to run before the early return below, since React needs the same hooks on each
  // render. A missing anomaly becomes an empty day, which keeps the request from being made.
  const { data, loading, error } = useRootCause(ctx, anomaly?.timestamp ?? '', open);
  if (!anomaly) return null;
  // The name in the report wins over the one the caller passed, so the heading may change once the
  // answer is in.
  const name = data?.report?.accountName || anomaly.name;
  return (
    <Dialog open={open} onOpenChange={next => !next && onClose()}>
      <DialogContent className="max-w-[672px]">
        <DialogHeader className="flex items-center gap-3">
          <span className="grid size-8 shrink-0 place-items-center rounded-control bg-warning/12 text-warning">
            <TriangleAlert aria-hidden className="size-4" />
          </span>
          <div className="min-w-0">
            <DialogTitle>{t('anomaly.reportTitle')}</DialogTitle>
            <DialogDescription className="tnum mt-0">
              {name ? `${anomaly.timestamp} · ${name}` : anomaly.timestamp}
            </DialogDescription>
          </div>
        </DialogHeader>
        <DialogBody>
          {loading ? (
            <output aria-busy className="flex min-h-48 items-center justify-center text-muted-foreground">
              {t('anomaly.reportLoading')}
            </output>
          ) : data?.report ? (
            <NativeReport report={data.report} ctx={ctx} />
          ) : data?.markdown ? (
            <HtmlReport html={data.markdown} title={t('anomaly.reportTitle')} />
          ) : (
            <p role={error ? 'alert' : undefined} className="py-16 text-center wrap-anywhere text-muted-foreground">
              {error ?? t('anomaly.reportEmpty')}
            </p>
          )}
        </DialogBody>
        <DialogFooter className="justify-end">
          {data?.report && onViewDetail && (
            <Button variant="secondary" className="mr-auto" onClick={onViewDetail}>
              {t('anomaly.viewDetail')}
            </Button>
          )}
          <Button onClick={onClose}>{t('anomaly.close')}</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * Fetches the cause for one day. An absent `groupKey` counts as the whole scope and an absent
 * `billType` as payment, so the request and the dependency list both see settled values.
 */
function useRootCause(ctx: AnomalyCauseContext, day: string, open: boolean) {
  const { rbacAccessId } = useGrant();
  const { accountId, groupBy, groupKey = '', billType = 'payment', currency, billIncludes, scopeKey, loadCause } = ctx;
  const load = async (): Promise<AnomalyCauseAnswer | null> => {
    // The account's request is made only where there is no loader. A loader returns a promise,
    // which is never nullish, so one that fails or answers without data doesn't fall back to it.
    const answer = await (loadCause?.(day) ??
      BillsService.getABillAnomalyRootCause(
        accountId,
        {
          webhookId: '',
          granularity: 'daily',
          groupBy,
          groupKey,
          billType,
          timePeriod: { start: day, end: day },
          includes: billIncludes,
          toCurrency: currency,
        },
        rbacAccessId,
      ));
    return answer.data ?? null;
  };
  // `loadCause` itself isn't a dependency: a caller that builds it anew on each render would
  // otherwise start a new load each time. Whoever passes a loader must therefore change `scopeKey`
  // when it reads from elsewhere. An empty `accountId` blocks the load unless there is a loader,
  // because the account's own request needs the id.
  return useAsyncData(
    load,
    // oxlint-disable-next-line react/exhaustive-deps -- a loader follows its scope
    [accountId, groupBy, groupKey, billIncludes, billType, day, currency, scopeKey, rbacAccessId],
    { enabled: open && day !== '' && (accountId !== '' || loadCause !== undefined), gcTime: 0 },
  );
}

/**
 * The report of an older engine, cut off from everything: it runs no script, and its links ask for a window of their own,
 * which a sandbox refuses. Without that they would open inside the frame.
 */
function HtmlReport({ html, title }: { html: string; title: string }) {
  // The `base` element goes ahead of the report's markup because HTML heeds the first target given
  // by such an element, so a later one in the report can't replace it.
  return (
    <iframe
      title={title}
      sandbox=""
      srcDoc={`<base target="_blank">${html}`}
      className="h-[520px] w-full rounded-control border border-border bg-white"
    />
  );
}
