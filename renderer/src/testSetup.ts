import { cleanup, configure } from '@testing-library/react';
import { afterEach } from 'vitest';
import { unstored } from './api/unstored.ts';

afterEach(() => {
  cleanup();
  // What one test has begun doesn't go on in the next.
  unstored.clear();
});
// A busy machine shows the same, only later.
configure({ asyncUtilTimeout: 10_000 });

// jsdom lays nothing out, so nothing ever changes its size.
globalThis.ResizeObserver ??= class {
  observe() {}
  unobserve() {}
  disconnect() {}
};
