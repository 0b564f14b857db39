import { createContext, useContext } from 'react';
import { useTranslation } from 'react-i18next';
import type { SubscriptionRow } from '#page/api/useSubscriptions.ts';
import { useReportChanges } from '#page/components/channels/useReportChanges.ts';

export interface ReportActions {
  busy: ReadonlySet<string>;
  /** Some channel is switched on. */
  canSend: boolean;
  toggle: (row: SubscriptionRow, on: boolean) => void;
  sendNow: (row: SubscriptionRow) => void;
  edit: (row: SubscriptionRow) => void;
  remove: (row: SubscriptionRow) => void;
}

/** For the cells of the table, which must stay the same while a row is at work: the focus is in them. */
export const ReportActionsContext = createContext<ReportActions | null>(null);
export const useReportActions = () => useContext(ReportActionsContext)!;

/** What a row does at once; opening something is the owner's part. */
export function useMakeReportActions(canSend: boolean, open: Pick<ReportActions, 'edit' | 'remove'>): ReportActions {
  const { t } = useTranslation('notification');
  const { busy, turn, send } = useReportChanges({
    turned: on => t(on ? 'enableSuccess' : 'disableSuccess'),
    turnFailed: t('toggleFailed'),
    sent: t('sendSuccess'),
    sendFailed: t('sendFailed'),
  });
  return { ...open, busy, canSend, toggle: turn, sendNow: send };
}
