import { useState } from 'react';
import type { AsyncJob } from '#page/api/JobService.ts';
import { recall, remember } from '#page/config/remembered.ts';
import { hasFailed } from './jobView.ts';

const SEEN_KEY = 'tasks.seenFailuresAt';

/** Whether a job has failed since the user last looked, also before a restart. */
export function useUnseenFailure(recent: AsyncJob[]) {
  const [seenAt, setSeenAt] = useState(() => Number(recall(SEEN_KEY)) || 0);
  const unseen = recent.some(job => hasFailed(job) && Date.parse(job.updatedAt ?? '') > seenAt);
  const markSeen = () => {
    const now = Date.now();
    setSeenAt(now);
    remember(SEEN_KEY, String(now));
  };
  return { unseen, markSeen };
}
