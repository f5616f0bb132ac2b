import { isOn } from '../../../core/stored-values.model';
import type { ContactRecord, PaymentMarks, RecordTag, StayRecord } from '../../../records/record.model';
import type { WorkflowTexts } from '../workflow-texts.service';
import { chipText } from './stay-texts';

export interface Mark {
  icon: string;
  text: string;
  /** The journey entry that explains the mark: the first open entry, or the guest's newest chat message. */
  isAbout?: 'open' | 'chat';
}

const marks = (list: [unknown, Mark][]): Mark[] => list.filter(([shown]) => shown).map(([, mark]) => mark);

/** The marks for everything that needs attention. */
export const alertMarks = (record: StayRecord | ContactRecord): Mark[] =>
  marks([
    [
      record.guestAlert,
      { icon: 'notification_important', text: 'Something on the journey needs attention', isAbout: 'open' },
    ],
    [record.chatAlert, { icon: 'mark_chat_unread', text: 'Unread chat message', isAbout: 'chat' }],
    [isOn(record.childalertstatus), { icon: 'crisis_alert', text: 'A linked stay needs attention' }],
    [
      'alert' in record && isOn(record.alert),
      { icon: 'notification_important', text: 'Needs attention', isAbout: 'open' },
    ],
  ]);

export const hasCard = (person: PaymentMarks): boolean =>
  isOn(person.stripeCustomer) || isOn(person.worldNetStoreCardRef);

/** The marks for the person's stored means of payment. */
export function paymentMarks(person: PaymentMarks): Mark[] {
  const { cctype, ccdigits, ccexp } = person;
  const card = cctype && [cctype, ccdigits, ccexp].join(' - ');
  return marks([
    [hasCard(person), { icon: 'credit_card', text: card || 'Pre-Authorized' }],
    [isOn(person.stripeBankAccount), { icon: 'account_balance', text: 'Bank Account' }],
    [isOn(person.linkedPayeeHasCC), { icon: 'wallet', text: "Payee's card" }],
  ]);
}

/** The four automatic messages of a stay, and whether each has been sent. */
export const messageMarks = (stay: StayRecord, texts: WorkflowTexts): { sent: boolean; text: string }[] =>
  [
    { sent: Boolean(stay.welcomeMessage), text: texts.welcomeWorkflow ?? '' },
    { sent: Boolean(stay.readyroomMessage), text: texts.roomreadyWorkflow ?? '' },
    { sent: Boolean(stay.oversatMessage), text: texts.overallWorkflow ?? '' },
    { sent: Boolean(stay.thankyouMessage), text: texts.thankyouWorkflow ?? '' },
  ].map(({ sent, text }) => ({ sent, text: `${text || 'Message'}: ${sent ? 'sent' : 'not sent'}` }));

/** The labels that are shown as chips. A yes/no label with the value "no" has no chip. */
export const shownTags = ({ tags }: StayRecord | ContactRecord): RecordTag[] =>
  tags?.filter(({ valuebool }) => valuebool !== 0 && valuebool !== false) ?? [];

export const labelChips = (record: StayRecord | ContactRecord): { text: string; color: string }[] =>
  shownTags(record).map((tag) => ({ text: chipText(tag), color: tag.color || '#555' }));
