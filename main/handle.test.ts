import { expect, test } from 'vitest';
import { table } from '#bridge/index.ts';
import { handle, push, pushToAll } from './handle.ts';
import { FakeWindow, startFakeShell } from './testing/fakeShell.ts';

test('a request is answered, refused or fails with a text that the page can show', async () => {
  const shell = startFakeShell();
  handle(table.workspace, {
    getActive() {
      return `asked by ${this.id}`;
    },
    setActive: id => {
      throw new Error(id ? 'No workspace selected' : 'ENOSPC: no space left on device, write');
    },
  });
  handle(table, { agent: { sessions: { list: () => [] } } });

  expect(await shell.ask(table.workspace.getActive)).toBe(`asked by ${shell.page.id}`);
  expect(await shell.ask(table.agent.sessions.list)).toEqual([]);
  await expect(shell.ask(table.workspace.setActive, 'x')).rejects.toThrow(/^No workspace selected$/);
  await expect(shell.ask(table.workspace.setActive, '')).rejects.toThrow('The disk is full');
  await expect(shell.ask(table.workspace.list)).rejects.toThrow('Nothing answers workspace:list');
  await expect(shell.ask(table.workspace.setActive, 3 as never)).rejects.toThrow('argument 1 is not valid');

  const foreign = new FakeWindow(shell.page.window.options).page;
  await expect(shell.askFrom(foreign, table.workspace.getActive)).rejects.toThrow('refused');
});

test('pushes reach the main window, or every window', () => {
  const shell = startFakeShell();
  const second = shell.createWindow(shell.page.window.options);
  push(table.workspace.onChanged);
  pushToAll(table.reports.onChanged);
  expect([shell.page, second.page].map(page => page.pushes.map(one => one.channel))).toEqual([
    ['workspace:changed', 'report:changed'],
    ['report:changed'],
  ]);
  shell.page.window.destroy();
  expect(() => push(table.workspace.onChanged)).not.toThrow();
});
