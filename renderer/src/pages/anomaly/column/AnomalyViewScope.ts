import type { ReactNode } from 'react';
import type { Metric } from '#common/billRecords.ts';
import type { ChargeType } from '../days/anomalyRange.ts';
import type { AnomalyEntry, AnomalyExtData } from '../days/buildAnomalyExtData.ts';
import type { AnomalyCauseContext } from '../report/AnomalyCauseContext.ts';

export interface ParamsEditorProps {
  /** The bucket that the editor was opened for. */
  data: AnomalyExtData;
  chargeType: ChargeType;
  open: boolean;
  onClose: () => void;
  /** Reads the view anew, and tells of the same bucket. */
  onRefresh: () => Promise<AnomalyExtData>;
}

export interface DayDetailProps {
  data: AnomalyExtData;
  row: AnomalyEntry | null;
  chargeType: ChargeType;
  billType: Metric;
  onClose: () => void;
}

/** What an organisation does in its own way where the columns would else deal with an account. */
export interface AnomalyViewScope {
  causeCtx: (data: AnomalyExtData, billType: Metric) => AnomalyCauseContext;
  /** Rejects when the day couldn't be sent. */
  send: (data: AnomalyExtData, row: AnomalyEntry, billType: Metric, channelId: string) => Promise<unknown>;
  renderDetail: (props: DayDetailProps) => ReactNode;
  renderEditParams: (props: ParamsEditorProps) => ReactNode;
  /** One more entry of a day's menu. */
  rowMenuExtra?: (row: AnomalyEntry) => ReactNode;
}
