import { useQueryClient } from '@tanstack/react-query';
import { BillsService } from '#page/api/BillsService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useSave } from '#page/components/useSave.ts';
import { tellFailure } from './tellFailure.ts';

/** Makes a cost centre at the first level and resolves to its id, or to nothing after a failure, which it tells. */
export function useCreateUnit(domainId: string): (name: string) => Promise<string | undefined> {
  const queryClient = useQueryClient();
  const { save } = useSave((name: string) => BillsService.createUnit(domainId, { parentId: '', name, desc: '' }), {
    failed: tellFailure,
  });
  return async name => {
    if (!(await save(name))) return undefined;
    try {
      const answer = requireQuerySuccess(await BillsService.listUnits(domainId));
      // Its colour comes from the list, which must know it before a row shows it.
      queryClient.setQueryData(qk.units.list(domainId), answer);
      return answer.data?.tree?.children?.find(({ shortName }) => shortName === name)?.id;
    } catch {
      return undefined;
    }
  };
}
