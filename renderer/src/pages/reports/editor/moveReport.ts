import { stillThere } from '#page/api/changeStored.ts';
import { NotificationService } from '#page/api/NotificationService.ts';
import type { ReportFields, ReportSubscription } from '#page/api/notificationRecords.ts';
import { changeInSteps } from '#page/components/changeInSteps.ts';

interface ReportMove {
  reportId: string;
  /** Ids of channels. */
  from: string;
  to: string;
  fields: ReportFields;
  /** What the other channel had before. */
  known?: readonly string[];
}

const listOf = async (channelId: string): Promise<readonly ReportSubscription[]> =>
  (await NotificationService.listNotification(channelId)).data?.notificationList ?? [];

const findOld = async ({ reportId, from }: ReportMove) => (await listOf(from)).find(({ id }) => id === reportId);

/** The engine doesn't say which one it has made. */
const findCopy = async ({ to, fields, known = [] }: ReportMove) =>
  (await listOf(to)).find(({ id, name, type }) => !known.includes(id) && name === fields.name && type === fields.type);

/**
 * The engine can't move a report to another channel: a new one takes its place. A failure leaves the old one alone, so
 * that nothing is sent twice.
 */
export const reportMove = changeInSteps('reports.move', {
  async finish(move: ReportMove, keep) {
    const { reportId, from, to, fields } = move;
    const old = stillThere(await findOld(move));
    const noted = { ...move, known: (await listOf(to)).map(({ id }) => id) };
    keep(noted);
    await NotificationService.createNotification(to, { ...fields, replaces: reportId });
    const copy = await findCopy(noted);
    if (copy && !old.enabled) await NotificationService.disableNotification(to, copy.id);
    try {
      await NotificationService.deleteNotification(from, reportId);
    } catch (error) {
      // It may have worked although its answer was lost.
      if (await findOld(move)) throw error;
    }
  },
  async takeBack(move) {
    const copy = move.known && (await findCopy(move));
    // Without the old one the copy is the only report left.
    if (copy && (await findOld(move))) await NotificationService.deleteNotification(move.to, copy.id);
  },
});
