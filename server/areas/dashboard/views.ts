/*
 * Keeps named dashboard views, each with its choices and its filter, and adds the endpoints that
 * list, save and delete them. Which views a user can reach is decided by `ownViews`, for the list
 * as well as for the records named in a request. Changing or deleting also passes through
 * `changeable`, because being able to see a view doesn't make it one's own.
 */
import type { DashboardPreset } from '../../../src/app/dashboard/dashboard.model.ts';
import { field } from '../../platform/fields.ts';
import { compareNames } from '../../platform/lists.ts';
import { type Asker, Owned, type OwnedRecord } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { type Choices, choicesIn, choicesOf, configurationField, sentConfiguration } from './configuration.ts';
import { type KeptFilter, livingFilter } from './kept-filters.ts';
import { roomRequest } from './requests.ts';

interface View extends OwnedRecord {
  userId: number;
  name: string;
  readOnly: 0 | 1;
  choices: Partial<Choices>;
  filter: KeptFilter;
}

export const views = (store: Store) => store.collection<View>('dashboardViews');

/** Users who are limited to a company see only their own views, because others may name foreign guests and companies. */
const ownViews = new Owned('view', views, {
  // The company limit is looked up once for the asker, and then each view is tested against the
  // result.
  reach: (asker) => {
    const shares = !companyLimit(asker);
    return ({ userId }) => shares || userId === asker.user.id;
  },
});

const viewForm = {
  before: field.record(ownViews).optional().sentAs('presetId'),
  name: field.text(100).or('').sentAs('savedguestfiltername'),
  readOnly: field.flag(),
  choices: configurationField.map(choicesIn).sentAs('configuration'),
  filter: roomRequest.map(({ asSent }) => asSent),
};

export function addViews(server: Server): void {
  const { store } = server;

  // Choices and filter are brought up to date for the asker at each listing, so what is sent can
  // differ from what is stored. The browser gets both as one JSON string.
  server.post('/dashboard/getDashboardConfigurationPresets', 'dashboard', {}, (call): DashboardPreset[] =>
    ownViews
      .list(call)
      .sort((a, b) => compareNames(a.name, b.name))
      .map(({ id, name, readOnly, userId, choices, filter }) => ({
        lnksavedguestfilterId: id,
        savedguestfiltername: name,
        readOnly,
        userId,
        savedguestfilterobject: JSON.stringify({
          config: sentConfiguration(choicesOf(call, choices)),
          filter: livingFilter(call, filter),
        }),
      })),
  );

  server.post('/dashboard/saveDashboardPreset', 'dashboard', viewForm, (call) => {
    const { before, ...values } = call.sent;
    // An update skips this check, because the view itself may already have the name.
    if (!before && ownViews.by(call, 'name', values.name).length)
      throw new Refusal(400, 'There is already a view with this name');
    // An update leaves `customerId` and `userId` as they are, so a view keeps its owner.
    // `changeable` throws before anything is written.
    const { id } = before
      ? views(store).update(changeable(call, before).id, values)
      : views(store).insert({ ...values, customerId: call.customer.id, userId: call.user.id });
    return { lnksavedguestfilterId: id };
  });

  const named = { view: field.record(ownViews).sentAs('dashboardPresetId') };
  server.post('/dashboard/deleteDashboardConfigurationPreset', 'dashboard', named, (call) => {
    views(store).remove(changeable(call, call.sent.view).id);
    return { status: 'deleted' };
  });
}

/**
 * Returns the view so that the check can stand inside the call that changes it. A shared view of a
 * colleague can be listed but ends here with 403.
 */
function changeable({ user }: Asker, view: View): View {
  if (view.userId !== user.id) throw new Refusal(403, 'Only its owner can change this view');
  return view;
}
