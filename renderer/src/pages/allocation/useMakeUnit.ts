import { BillsService } from '#page/api/BillsService.ts';
import { findUnit } from '#page/billParts/scope/scopeTree/unitTree.ts';
import { idsOf, useMakeOnce } from '#page/components/useMakeOnce.ts';

type MountRequest = Parameters<typeof BillsService.mountUnit>[1];

/** What an organisation has right below one of its cost centres; empty for the first level. */
async function below(domainId: string, parentId: string) {
  const tree = (await BillsService.listUnits(domainId)).data?.tree;
  return parentId && parentId !== domainId ? findUnit(tree, parentId) : tree;
}

/** Makes a cost centre. */
export const useMakeUnit = (domainId: string) =>
  useMakeOnce({
    findAlike: async ({ parentId, name }: { parentId: string; name: string }) =>
      idsOf((await below(domainId, parentId))?.children, ({ shortName }) => shortName === name),
    make: ({ parentId, name }) => BillsService.createUnit(domainId, { parentId, name, desc: '' }),
    remove: id => BillsService.deleteUnit(domainId, id),
  });

/** Mounts a cost centre that another organisation looks after. */
export const useMountUnit = (domainId: string) =>
  useMakeOnce({
    async findAlike({ parentId, domainIdRemote, unitIdRemote }: MountRequest) {
      const mounts = (await below(domainId, parentId))?.mounts ?? [];
      return idsOf(
        mounts.flatMap(({ mountPoint }) => mountPoint ?? []),
        point => point.domainIdRemote === domainIdRemote && (point.unitIdRemote ?? '') === unitIdRemote,
      );
    },
    make: request => BillsService.mountUnit(domainId, request),
    remove: id => BillsService.unmountUnit(domainId, id),
  });
