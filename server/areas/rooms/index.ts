import type { Area } from '../index.ts';
import { addSampleRooms } from './sample.ts';

export const roomsArea: Area = {
  name: 'rooms',
  setUp() {},
  sample: addSampleRooms,
};
