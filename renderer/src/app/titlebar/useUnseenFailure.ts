import { useState } from 'react';
import type { AsyncJob } from '#page/api/JobService.ts';
import { hasFailed } from './jobView.ts';

const SEEN_KEY = 'tasks.seenFailuresAt';

function readSeen(): number {
  try {
    return Number(localStorage.getItem(SEEN_KEY)) || 0;
  } catch {
    return 0;
  }
}

/** Whether a job has failed since the user last looked, also before a restart. */
export function useUnseenFailure(recent: AsyncJob[]) {
  const [seenAt, setSeenAt] = useState(readSeen);
  const unseen = recent.some(job => hasFailed(job) && Date.parse(job.updatedAt ?? '') > seenAt);
  const markSeen = () => {
    const now = Date.now();
    setSeenAt(now);
    try {
      localStorage.setItem(SEEN_KEY, String(now));
    } catch {
      // Then the mark comes back after a restart.
    }
  };
  return { unseen, markSeen };
}
