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
 * Answers whether the machine has meanwhile left the network through which the connection was made, for another one: nothing
 * will ever come back over it. While there is no other, the old one may return.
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
