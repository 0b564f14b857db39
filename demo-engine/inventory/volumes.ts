import type { Item } from '../bills/items.ts';
import { partOf, type BilledResource } from './billedResources.ts';

export const serverServices = ['Amazon EC2', 'ECS'];

/** One provider charges disks on their server's bill. */
export const isDataDisk = (item: Item) => item.chargeCode === 'DataDisk';

/** Volumes are named after the servers for which they were made. What was restored from a backup never got one. */
const serverNames: Record<string, string> = {
  'shop-data': 'shop-web',
  'loadtest-2': 'loadtest-2-node',
  simulation: 'simulation',
};

const keyOf = ({ account }: BilledResource, name: string) => `${account.id} ${name}`;

/** All data disks, each with its server if it has one. */
export function volumesIn(all: readonly BilledResource[]): BilledResource[] {
  const servers = new Map(
    all
      .filter(({ item }) => serverServices.includes(item.serviceCode))
      .map(server => [keyOf(server, server.item.resourceName), server]),
  );
  const volumes = all
    .filter(({ item }) => item.serviceCode === 'Amazon EBS')
    .map(volume => {
      const [, fleet = '', number] = /^(.+)-(\d+)$/.exec(volume.item.resourceName) ?? [];
      const server = servers.get(keyOf(volume, `${serverNames[fleet]}-${number}`));
      return { ...volume, attached: server ? [server] : [] };
    });
  const billedWithServer = [...servers.values()]
    .filter(({ lines }) => lines.some(({ item }) => isDataDisk(item)))
    .map(server => {
      const { mrn, resourceId, resourceName } = server.item;
      return {
        ...partOf(server, isDataDisk, {
          mrn: `${mrn}/data`,
          resourceId: resourceId.replace('i-', 'd-'),
          resourceName: `${resourceName}-data`,
          resourceTypeCode: 'ecs_disk',
        }),
        attached: [server],
      };
    });
  return [...volumes, ...billedWithServer];
}

/** In GB, from what is charged for a day. */
export function sizeOf({ lines }: BilledResource): number {
  const storage = lines.find(({ item }) => item.unit.startsWith('GB'));
  if (!storage) return 0;
  const { thisMonth, lastMonth, item } = storage;
  const perDay = (thisMonth.quantity + lastMonth.quantity) / (thisMonth.charges + lastMonth.charges || 1);
  const gigabytes = item.unit === 'GB-Mo' ? perDay * 30 : item.unit === 'GB·h' ? perDay / 24 : perDay;
  return Math.round(gigabytes / 20) * 20;
}
