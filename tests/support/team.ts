/*
 * Starts a database from the sample cluster, one demo engine over it, and a separate product for
 * each call of connect. Each product is led through the browser sign-in to that same engine. The
 * list of clients is shared by connect, which fills it, and by the disposal, which ends them.
 */
import { sampleCluster } from '#demo-engine/testing/sampleCluster.ts';
import { startDemoEngine, type TestEngine } from '#demo-engine/testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from '#demo-engine/testing/startPostgres.ts';
import { startBrowser } from './browser.ts';
import { type Product, startProduct } from './product.ts';

export interface Team {
  postgres: TestPostgres;
  engine: TestEngine;
  /** A client of one of its people: Nora, with whom others share, unless another address is given. */
  connect(email?: string): Promise<Product>;
  /** Ends the clients, too. */
  [Symbol.asyncDispose](): Promise<void>;
}

/** An engine on which the sample company's people share, and clients that work there. */
export async function startTeam(env: Record<string, string> = {}): Promise<Team> {
  const environment = { TESVO_DEMO_TEAM: 'a long password', ...env };
  const postgres = await startPostgres(await sampleCluster(environment));
  const engine = await startDemoEngine(postgres, environment);
  const clients: Product[] = [];
  return {
    postgres,
    engine,
    async connect(email = 'nora.halvorsen@larkfield.example') {
      const browser = startBrowser();
      const client = await startProduct({ env: { PATH: browser.path } });
      // Noted before the sign-in, so that the disposal ends this client even if signing in throws.
      clients.push(client);
      const { control } = client;
      const url = `http://127.0.0.1:${engine.port}`;
      const workspace = JSON.stringify({ name: 'Team', baseUrl: url, consoleUrl: url, readOnly: false });
      const id = await control.evaluate<string>(`window.qan.workspace.add(${workspace}).then(({ id }) => id)`);
      // Not awaited yet: the login needs the page to be answered, which the next line does.
      // Awaiting it here would block that.
      const signedIn = control.evaluate<{ ok: boolean }>(`window.qan.workspace.webLogin('${id}')`);
      await browser.signIn(email);
      if (!(await signedIn).ok) throw new Error(`${email} could not sign in`);
      await control.evaluate(`window.qan.workspace.setActive('${id}')`);
      browser.close();
      return client;
    },
    async [Symbol.asyncDispose]() {
      // Clients end before the engine and the engine before its database, so nothing loses what it
      // still talks to.
      await Promise.all(clients.map(client => client[Symbol.asyncDispose]()));
      await engine.stop();
      await postgres.stop();
    },
  };
}
