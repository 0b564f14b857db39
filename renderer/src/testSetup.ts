import { cleanup, configure } from '@testing-library/react';
import { afterAll, afterEach, vi } from 'vitest';
import { unstored } from './api/unstored.ts';

afterEach(() => {
  cleanup();
  // What one test has begun doesn't go on in the next.
  unstored.clear();
});
// Files share a worker, its document and the packages that they use. Each begins with the page's own modules as they load.
afterAll(async () => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  document.body.replaceChildren();
  localStorage.clear();
  sessionStorage.clear();
  await vi.dynamicImportSettled();
  vi.resetModules();
});
// A busy machine shows the same, only later.
configure({ asyncUtilTimeout: 10_000 });

// jsdom lays nothing out, so nothing ever changes its size.
globalThis.ResizeObserver ??= class {
  observe() {}
  unobserve() {}
  disconnect() {}
};
// jsdom's own never come again once a test has held the clock.
Object.assign(globalThis, {
  requestAnimationFrame: (draw: FrameRequestCallback) => setTimeout(() => draw(performance.now()), 16),
  cancelAnimationFrame: (frame: number) => clearTimeout(frame),
});
// Lists call these to follow the pointer and to show the chosen entry.
Object.assign(Element.prototype, {
  scrollIntoView() {},
  hasPointerCapture: () => false,
  releasePointerCapture() {},
});
