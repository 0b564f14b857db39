import { JobService } from './JobService.ts';
import { qk } from './queryKeys.ts';
import { requireQuerySuccess } from './requireQuerySuccess.ts';

/** A page of the engine's jobs, counted from 0; an empty filter lets all through. */
export const jobListQuery = (
  accountId: string,
  jobState: string,
  jobType: string,
  pageIndex: number,
  pageSize: number,
) => ({
  queryKey: qk.jobs.list(accountId, jobState, jobType, pageIndex, pageSize),
  queryFn: async () =>
    requireQuerySuccess(
      await JobService.listAsyncJobs({
        paginator: { page: pageIndex + 1, pageSize },
        filters: { ...(accountId && { accountId }), ...(jobState && { jobState }), ...(jobType && { jobType }) },
      }),
    ),
});
