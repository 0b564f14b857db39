import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** A busy machine shows the same, only later. */
const expectPatiently = { poll: { timeout: 30_000 } };

const takesLongest = ({ moduleId }: TestSpecification) => moduleId.endsWith('sparseEngine.test.ts');

/** Else the largest file begins, and all wait for this small one in the end. */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const sorted = await super.sort(files);
    return [...sorted.filter(takesLongest), ...sorted.filter(file => !takesLongest(file))];
  }
}

export default defineConfig({
  test: {
    sequence: { sequencer: LongestFirst },
    projects: [
      {
        test: {
          name: 'node',
          include: ['{common,bridge,shell,main,mcp,demo-engine,tools}/**/*.test.ts', 'renderer/src/**/*.test.ts'],
          environment: 'node',
          testTimeout: 300_000,
          hookTimeout: 300_000,
          expect: expectPatiently,
        },
      },
      {
        test: {
          name: 'page',
          include: ['renderer/src/**/*.test.tsx'],
          environment: 'jsdom',
          isolate: false,
          // A file that chooses no language has the first one's texts, whatever was read before it.
          setupFiles: ['renderer/src/config/i18n.ts', 'renderer/src/testSetup.ts'],
          testTimeout: 300_000,
        },
      },
      {
        // Tests through the real window: each file starts a product of its own.
        test: {
          name: 'window',
          include: ['tests/**/*.test.ts'],
          environment: 'node',
          setupFiles: ['tests/support/setup.ts'],
          testTimeout: 300_000,
          hookTimeout: 300_000,
          expect: expectPatiently,
          maxWorkers: Math.max(1, Math.min(4, Math.floor(availableParallelism() / 2))),
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
