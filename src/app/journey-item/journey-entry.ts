import type { JourneyEntry } from '../records/open-record.model';
import { shownDate } from '../shared/dates/shown-date.model';
import { linesOf } from '../shared/html/html-text';

/** How a card is headed. The colors of its icon stand in the card's style sheet. */
export const entryKinds: Record<JourneyEntry['type'], { title: string; icon: string } | undefined> = {
  order: { title: 'Order', icon: 'shopping_cart' },
  chat: { title: 'Chat', icon: 'chat_bubble' },
  message: { title: 'Message', icon: 'mail' },
  log: { title: 'Log', icon: 'sticky_note_2' },
  group: { title: 'Survey', icon: 'reviews' },
  invoice: { title: 'Invoice', icon: 'receipt' },
  // Known to the completion only.
  comment: undefined,
  subject: undefined,
  response: undefined,
};

/** Nobody has resolved it yet. */
export const isOpen = ({ status }: JourneyEntry): boolean => String(status) === '0';

/** What an entry is known by from one load of its journey to the next: a chat grows, and a survey may have no id. */
export function entryKey({ type, id, timestamp, group }: JourneyEntry): string {
  return group?.[0] ? `chat ${group[0].id}` : `${type} ${id} ${timestamp}`;
}

/** When an order is due; of a stay to book, from when to when it is. */
export function dueText({ message, requestTime, orderQty }: JourneyEntry): string {
  if (!message?.includes('Book Next Stay')) return shownDate(requestTime, 'shortMoment');
  const end = new Date(Date.parse(requestTime?.slice(0, 10) ?? '') + Number(orderQty ?? 0) * 86_400_000);
  return `${shownDate(requestTime, 'shortDay')}\u00a0to ${shownDate(end, 'shortDay', 'utc')}`;
}

export function deviceWord({ sourcedevice }: Partial<JourneyEntry>): string {
  if (sourcedevice === 'ios' || sourcedevice === 'android') return 'Mobile';
  return sourcedevice === 'Mac' || sourcedevice === 'Windows' ? 'Desktop' : '';
}

export const toBR = (text: string | null | undefined) => (text ? text.replaceAll('\n', '<br>') : text);

const previewLength = 1000;

export const preview = (text: string): string =>
  text.length > previewLength ? `${text.slice(0, previewLength)}...` : text;

/** The beginning of what a mail says. Styles and layout would fill it before the first word, so it has only the lines. */
export function mailPreview(html: string | null | undefined): string {
  const page = new DOMParser().parseFromString((html ?? '').slice(0, 100_000), 'text/html');
  return preview(linesOf(page).filter(Boolean).join('\n'));
}

/** Those that have a picture in `public/assets/fileicons`. */
const drawnTypes = `BMP CSV DOC DOCX EML GIF HEIC HTM HTML ICS JPEG JPG M4A MOV MP3 MP4 MSG ODS ODT PDF
  PNG PPT PPTX RTF SVG TIF TIFF TXT VCF WAV WEBP XLS XLSX ZIP`.split(/\s+/);

/** "UNK" stands for the types without a picture. */
export function fileIcon(fileName: string | null | undefined): string {
  const type = fileName?.split('.').at(-1)!.toUpperCase() ?? '';
  return `assets/fileicons/${drawnTypes.includes(type) ? type : 'UNK'}.png`;
}

/**
 * @public What stands 21 characters behind the beginning of the start marker. Only where that marker is missing or among
 * the first characters does the end marker end it. No card calls it.
 */
export function extractRecipients(text: string, startMarker: string, endMarker: string): string {
  const start = text.indexOf(startMarker);
  const piece = text.slice(start + 21);
  const end = start < 4 ? piece.indexOf(endMarker) : -1;
  return end > 0 ? piece.slice(0, end) : piece;
}
