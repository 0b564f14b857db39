import { BillsService } from '#page/api/BillsService.ts';
import { stillThere } from '#page/api/changeStored.ts';
import { findUnit } from '#page/billParts/scope/scopeTree/unitTree.ts';
import { idsOf, useMakeOnce } from '#page/components/useMakeOnce.ts';
import { checkUnitName } from './checkUnitName.ts';

type MountRequest = Parameters<typeof BillsService.mountUnit>[1];

/** What an organisation has right below one of its cost centres, which must still be there; empty for the first level. */
async function below(domainId: string, parentId: string) {
  const tree = (await BillsService.listUnits(domainId)).data?.tree;
  return parentId && parentId !== domainId ? stillThere(findUnit(tree, parentId)) : tree;
}

/** Makes a cost centre. */
export function useMakeUnit(domainId: string) {
  const make = useMakeOnce({
    findAlike: async ({ parentId, name }: { parentId: string; name: string }) =>
      idsOf((await below(domainId, parentId))?.children, ({ shortName }) => shortName === name),
    make: ({ parentId, name }) => BillsService.createUnit(domainId, { parentId, name, desc: '' }),
    remove: id => BillsService.deleteUnit(domainId, id),
  });
  return async (unit: Parameters<typeof make>[0]) => {
    checkUnitName(unit.name);
    return make(unit);
  };
}

/** Mounts a cost centre that another organisation looks after. */
export function useMountUnit(domainId: string) {
  const mount = useMakeOnce({
    async findAlike({ parentId, nameOverride }: MountRequest) {
      const name = nameOverride.trim();
      // The tree doesn't say what a mount stands for, and one without a name of its own has that of its source.
      const alike = (await below(domainId, parentId))?.mounts?.filter(({ shortName }) => !name || shortName === name);
      return (alike ?? []).flatMap(({ mountPoint }) => mountPoint?.id ?? []);
    },
    make: request => BillsService.mountUnit(domainId, request),
    remove: id => BillsService.unmountUnit(domainId, id),
  });
  return async (request: MountRequest) => {
    checkUnitName(request.nameOverride);
    return mount(request);
  };
}
