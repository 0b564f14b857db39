import { useQuery } from '@tanstack/react-query';
import { readAnswer } from '#page/api/readAnswer.ts';
import { useWorkspace } from '../context/WorkspaceContext.tsx';

const TEN_MINUTES = 10 * 60_000;

/** The version of the active workspace's engine, "—" while it is not known. */
export function useEngineVersion(): string {
  const { activeId } = useWorkspace();
  const { data } = useQuery({
    queryKey: ['help', 'engineVersion', activeId],
    queryFn: async () => {
      // Not a call of the signed-in user: it also answers before the sign-in.
      const answer = await readAnswer(
        window.qan.api.request({ method: 'GET', path: '/v1/qan/site-info', auth: false }),
      );
      if (answer.status >= 400) throw new Error(`HTTP ${answer.status}`);
      const envelope = answer.data as { data?: { version?: unknown } | null } | null;
      const version = envelope?.data?.version;
      return typeof version === 'string' ? version : '';
    },
    staleTime: TEN_MINUTES,
  });
  return data || '—';
}
