/*
 * Pairs the recent jobs' cache key with a read that throws when the answer's envelope reports a
 * failure.
 */
import { JobService } from './JobService.ts';
import { qk } from './queryKeys.ts';
import { requireQuerySuccess } from './requireQuerySuccess.ts';

/** The engine's running and latest jobs. */
export const recentJobsQuery = {
  queryKey: qk.jobs.recent(),
  queryFn: async () => requireQuerySuccess(await JobService.recentJobs()),
};
