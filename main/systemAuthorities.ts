import { getCACertificates, setDefaultCACertificates } from 'node:tls';
import { Worker } from 'node:worker_threads';

const READ = `require('node:worker_threads').parentPort.postMessage(require('node:tls').getCACertificates('system'))`;

let done: Promise<void> | undefined;

/**
 * Has the host trust whom the system trusts, beside the public authorities: a company's own ones above all. Reading them
 * takes up to a second, in a thread of its own. Connections to engines wait for it.
 */
export const trustSystemAuthorities = (): Promise<void> => (done ??= addThem());

async function addThem(): Promise<void> {
  try {
    const system = await new Promise<string[]>((resolve, reject) => {
      const worker = new Worker(READ, { eval: true });
      worker.once('message', resolve);
      worker.once('error', reject);
      worker.once('exit', () => reject(new Error('The thread ended without an answer')));
      worker.unref();
    });
    // Both lists name most authorities, with other line breaks.
    const all = new Map([...getCACertificates('default'), ...system].map(text => [text.replaceAll(/\s/g, ''), text]));
    if (system.length > 0) setDefaultCACertificates([...all.values()]);
  } catch (error) {
    console.warn("[host] The system's certificate authorities could not be read:", error);
  }
}
