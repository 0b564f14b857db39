import { type ComponentProps, useEffect, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type AsyncJob, JobService, type JobStep } from '#page/api/JobService.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useRead } from '#page/api/useRead.ts';
import { cn } from '#page/components/classNames.ts';
import { FailureText } from '#page/components/FailureText.tsx';
import { jobStateLook } from './JobState.tsx';
import { formatElapsed, isStepRunning, stepSec } from './jobTimes.ts';

const POLL_MS = 2000;
const goesOn = (state?: string) => state === 'running' || state === 'created';

/** What a job has done so far, as a log that grows while the job runs. */
export function JobStepsPanel({ job }: { job: AsyncJob }) {
  const { t } = useTranslation('sync');
  const panel = useId();
  const known = job.stepList?.length ? job.stepList : null;
  const read = useRead(
    {
      queryKey: [panel, job.id, job.state],
      queryFn: async () => requireQuerySuccess(await JobService.getAsyncJob(job.id)),
      refetchInterval: ({ state: { data } }) =>
        goesOn(job.state) && (!data || goesOn(data.data?.job?.state)) ? POLL_MS : false,
      gcTime: 0,
    },
    !known,
  );
  const steps = known ?? read.data?.data?.job?.stepList ?? [];
  const { error } = read.data?.data?.job ?? job;

  if (!known && read.loading) return <Notice aria-busy>{t('loadingSteps')}</Notice>;
  if (!known && !read.data && read.cause) {
    return (
      <Notice role="alert" className="text-destructive">
        {read.error || t('loadStepsFailed')}
      </Notice>
    );
  }
  // A job may fail between its steps, or before the first.
  const reason = error && !steps.some(({ output }) => output?.some(line => line.includes(error))) && (
    <FailureText className="py-2">{error}</FailureText>
  );
  if (steps.length === 0) return reason || <Notice>{t('noSteps')}</Notice>;
  return (
    <>
      <StepLog steps={steps} />
      {reason}
    </>
  );
}

function Notice({ className, ...props }: ComponentProps<'p'>) {
  return <p className={cn('px-4 py-5 text-center text-muted-foreground wrap-anywhere', className)} {...props} />;
}

function StepLog({ steps }: { steps: readonly JobStep[] }) {
  const { t } = useTranslation('sync');
  const [now, setNow] = useState(() => Date.now());
  const running = steps.some(isStepRunning);
  useEffect(() => {
    if (!running) return undefined;
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, [running]);
  return (
    <div className="max-h-96 overflow-y-auto rounded-control border border-border bg-[#0a0a0a] px-4 py-3 font-mono text-caption leading-5 text-neutral-300 select-text">
      {steps.map(step => (
        <div key={step.index} className="not-first:mt-2">
          <div className="flex flex-wrap gap-x-2.5">
            <span className="w-4 text-neutral-500 select-none">{step.index + 1}</span>
            <span className="font-medium text-neutral-100">{step.name}</span>
            <span className={jobStateLook(step.state).step}>{step.state}</span>
            <span className="text-neutral-500">{t('elapsed', { time: formatElapsed(stepSec(step, now)) })}</span>
          </div>
          {step.output?.map((line, index) => (
            <div key={index} className="flex gap-3 pl-6.5">
              <span className="shrink-0 text-neutral-600 select-none">{`${step.index + 1}-${index + 1}`}</span>
              <span className="min-w-0 wrap-anywhere whitespace-pre-wrap">{line}</span>
            </div>
          ))}
        </div>
      ))}
    </div>
  );
}
