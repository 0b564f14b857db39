import { cleanup, configure } from '@testing-library/react';
import { afterEach } from 'vitest';

afterEach(cleanup);
// A busy machine shows the same, only later.
configure({ asyncUtilTimeout: 10_000 });

// jsdom lays nothing out: every element is told once that it has no size.
globalThis.ResizeObserver ??= class {
  readonly #callback: ResizeObserverCallback;
  constructor(callback: ResizeObserverCallback) {
    this.#callback = callback;
  }
  observe(target: Element) {
    const size = [{ inlineSize: 0, blockSize: 0 }];
    const sizes = { borderBoxSize: size, contentBoxSize: size, devicePixelContentBoxSize: size };
    this.#callback([{ target, contentRect: target.getBoundingClientRect(), ...sizes }], this);
  }
  unobserve() {}
  disconnect() {}
};
