import { oneAfterAnother } from '#common/oneAfterAnother.ts';

/** A window that nobody sees draws no frames, but its panels have their data all the same. */
const LONGEST_WAIT_MS = 100;

const inOrder = oneAfterAnother();

/**
 * Panels that share a read have their data at the same moment. They are drawn one a frame, so that the page goes on
 * answering: a chart is only drawn once the frame has told it its size, and would then be drawn together with all others.
 */
export const frameOfItsOwn = () =>
  inOrder(
    () =>
      new Promise<void>(resolve => {
        const timer = setTimeout(resolve, LONGEST_WAIT_MS);
        requestAnimationFrame(() => {
          clearTimeout(timer);
          resolve();
        });
      }),
  );
