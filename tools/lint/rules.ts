import { layers } from './layers.ts';
import { liveDay } from './liveDay.ts';

export default { meta: { name: 'tesvo' }, rules: { layers, 'live-day': liveDay } };
