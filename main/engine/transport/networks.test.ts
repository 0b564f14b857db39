import type { Socket } from 'node:net';
import { expect, test } from 'vitest';
import { joinNetworks } from '../../testing/joinNetworks.ts';
import { watchNetworkOf } from './networks.ts';

test.each([
  { now: ['192.168.0.7', '10.8.0.2'], isLeft: false },
  { now: [], isLeft: false },
  { now: ['fe80::1'], isLeft: false },
  { now: ['10.8.0.2'], isLeft: true },
])('a connection from 192.168.0.7 on a machine at $now', ({ now, isLeft }) => {
  joinNetworks('192.168.0.7');
  const hasLeft = watchNetworkOf({ localAddress: '192.168.0.7', localFamily: 'IPv4' } as Socket);
  joinNetworks(...now);
  expect(hasLeft()).toBe(isLeft);
});
