import { useState } from 'react';
import type { AsyncJob } from '#page/api/JobService.ts';
import { recall, remember } from '#page/config/remembered.ts';
import { useWorkspace } from '../context/WorkspaceContext.tsx';
import { hasFailed } from './jobView.ts';

const SEEN_KEY = 'tasks.seenFailuresAt';

/** Whether a job has failed since the user last looked, also before a restart. */
export function useUnseenFailure(recent: AsyncJob[]) {
  // Who looks at the jobs of one workspace hasn't seen those of another.
  const key = `${SEEN_KEY}.${useWorkspace().activeId}`;
  const [seen, setSeen] = useState<Record<string, number>>({});
  const seenAt = seen[key] ?? (Number(recall(key)) || 0);
  const unseen = recent.some(job => hasFailed(job) && Date.parse(job.updatedAt ?? '') > seenAt);
  const markSeen = () => {
    // The engine's clock may be ahead.
    const now = Math.max(Date.now(), ...recent.map(job => Date.parse(job.updatedAt ?? '') || 0));
    setSeen({ [key]: now });
    remember(key, String(now));
  };
  return { unseen, markSeen };
}
