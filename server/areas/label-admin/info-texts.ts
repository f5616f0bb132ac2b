/*
 * Keeps the definitions of named texts in the addInfo list of their label, and reads their content
 * from the values. The endpoints add and change definitions, while infoTexts and knownTexts serve
 * the code that saves values. Both sides are joined by lnktagadditionalinfoId.
 */
import type { AdditionalInfoField } from '../../../src/app/labels/label.model.ts';
import { field, type Sent } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { labels, ownLabels, ownListValues, type StoredLabel } from '../labels/labels.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { infoFieldForm, label } from './forms.ts';

// A label can define named texts. Each of its values then has its own content for them.

/** The content of the named texts for one value. */
export const infoTexts = field.list({ lnktagadditionalinfoId: field.id(), infovalue: field.text(5000).or('') }, 100);

/**
 * Entries whose id the label doesn't define are dropped without an error. With the definitions 1
 * and 2, sent texts for 2 and 9 leave just the one for 2.
 */
export const knownTexts = ({ addInfo }: StoredLabel, texts: Sent<typeof infoTexts>): AdditionalInfoField[] =>
  texts.filter((text) => addInfo?.some((field) => field.lnktagadditionalinfoId === text.lnktagadditionalinfoId));

export function addInfoField(asker: Asker, owner: StoredLabel, form: Sent<typeof infoFieldForm>): AdditionalInfoField {
  // The ids come from all labels of the asker, not just from the owner, so a new id differs from
  // those of the other labels too.
  const ids = ownLabels
    .list(asker)
    .flatMap(({ addInfo }) => addInfo?.map((field) => field.lnktagadditionalinfoId!) ?? []);
  // The ids 3 and 7 give 8. The 0 makes the first id 1, since Math.max of nothing would be
  // -Infinity.
  const added = { ...form, tagId: owner.id, lnktagadditionalinfoId: Math.max(0, ...ids) + 1 };
  labels(asker.store).update(owner.id, { addInfo: [...(owner.addInfo ?? []), added] });
  return added;
}

export function addInfoTexts(server: Server): void {
  const unlimited = unlimitedUsers(server);
  unlimited.post('/tagging/addAdditionalInfo', 'admin', { label, ...infoFieldForm }, (call) => {
    const { label, ...form } = call.sent;
    return addInfoField(call, label, form);
  });

  const edit = { label, id: field.id().sentAs('lnktagadditionalinfoId'), ...infoFieldForm };
  unlimited.post('/tagging/editAdditionalInfo', 'admin', edit, ({ store, sent: { label, id, ...form } }) => {
    const before = label.addInfo?.find((field) => field.lnktagadditionalinfoId === id);
    if (!before) throw new Refusal(404, "This field doesn't exist");
    // The list is written as a whole. Comparing with `before` changes that one definition, and
    // what the form doesn't contain stays as it was.
    labels(store).update(label.id, {
      addInfo: label.addInfo!.map((field) => (field === before ? { ...field, ...form } : field)),
    });
  });

  const ofValue = { tagvalueId: field.record(ownListValues) };
  server.get('/tagging/getValueAdditionalInfo', 'admin', ofValue, ({ sent }) => sent.tagvalueId.addInfo ?? []);
}
