import type { Area } from '../index.ts';
import { buildingLabel } from './labels.service.ts';
import { addSampleLabels } from './sample.ts';

export const labelsArea: Area = {
  name: 'labels',
  setUp(server) {
    server.get('/tagging/getBuildingTag', ({ customer }) => {
      const structure = buildingLabel(server.store, customer.id);
      return structure && { ...structure, tagId: structure.id };
    });
  },
  sample: addSampleLabels,
};
