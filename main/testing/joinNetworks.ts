import { syncBuiltinESMExports } from 'node:module';
import { isIPv6 } from 'node:net';
import os from 'node:os';
import { vi } from 'vitest';

/** From now on the machine has these addresses, until the mocks are restored. */
export function joinNetworks(...addresses: string[]): void {
  const found = addresses.map(address => ({ address, family: isIPv6(address) ? 'IPv6' : 'IPv4', internal: false }));
  vi.spyOn(os, 'networkInterfaces').mockReturnValue({ net: found as os.NetworkInterfaceInfo[] });
  syncBuiltinESMExports();
}
