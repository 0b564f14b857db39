import { z } from 'zod';
import { request, returns } from './table.ts';

export const shell = {
  // Anything but a path does nothing.
  showItemInFolder: request('shell:show-item-in-folder', [z.string().catch('')], returns()),
};
