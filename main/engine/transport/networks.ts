import { networkInterfaces } from 'node:os';
import type { Socket } from 'node:net';

const ownAddresses = () =>
  Object.values(networkInterfaces())
    .flatMap(each => each ?? [])
    .filter(({ internal }) => !internal);

/** Changes whenever the machine leaves a network or joins one. */
export const currentNetworks = (): string =>
  ownAddresses()
    .map(({ address }) => address)
    .join(' ');

/**
 * The returned function tells whether the machine has since moved to another network, so that nothing will ever come
 * back over the connection. As long as there is no other network, the old one may return.
 */
export function watchNetworkOf({ localAddress, localFamily }: Socket): () => boolean {
  const addresses = () => ownAddresses().flatMap(({ address, family }) => (family === localFamily ? [address] : []));
  const isOwn = (address: string) => address === localAddress;
  if (!addresses().some(isOwn)) return () => false;
  return () => {
    const now = addresses();
    return now.length > 0 && !now.some(isOwn);
  };
}
