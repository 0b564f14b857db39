// Tries the contract of every desktop on this one: `electron dist/host/contract.js`, after the program was built.
import { app } from 'electron';
import { contract, openContractWindow } from '../contract.ts';
import { ElectronShell } from './electronShell.ts';

const shell = new ElectronShell();

async function run(): Promise<number> {
  await shell.whenReady();
  const opened = await openContractWindow(shell);
  let failed = 0;
  for (const [name, step] of Object.entries(contract)) {
    try {
      await step(opened);
      console.log(`ok      ${name}`);
    } catch (error) {
      failed += 1;
      console.log(`FAILED  ${name}`, error);
    }
  }
  await opened.close();
  return failed;
}

run().then(
  failed => app.exit(failed ? 1 : 0),
  (error: unknown) => {
    console.error(error);
    app.exit(1);
  },
);
