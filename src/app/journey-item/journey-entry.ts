import type { JourneyEntry } from '../records/open-record.model';
import { shownDate } from '../shared/dates/shown-date.model';
import { linesOf } from '../shared/html/html-text';

/** The heading and the icon of each type of entry. The colors of the icons are in the card's style sheet. */
export const entryKinds: Record<JourneyEntry['type'], { title: string; icon: string } | undefined> = {
  order: { title: 'Order', icon: 'shopping_cart' },
  chat: { title: 'Chat', icon: 'chat_bubble' },
  message: { title: 'Message', icon: 'mail' },
  log: { title: 'Log', icon: 'sticky_note_2' },
  group: { title: 'Survey', icon: 'reviews' },
  invoice: { title: 'Invoice', icon: 'receipt' },
  // These types only occur in requests to resolve entries.
  comment: undefined,
  subject: undefined,
  response: undefined,
};

/** Whether the entry is not resolved yet. */
export const isOpen = ({ status }: JourneyEntry): boolean => String(status) === '0';

/**
 * Identifies an entry across reloads. Chat entries grow, so the first message counts. Surveys may have no id, so the time
 * counts too.
 */
export function entryKey({ type, id, timestamp, group }: JourneyEntry): string {
  return group?.[0] ? `chat ${group[0].id}` : `${type} ${id} ${timestamp}`;
}

/** The due date of an order. For an order to book a stay, its arrival and departure. */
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

/** Sets the first sentence bold, or the first line if that is shorter. */
export const withBoldStart = (markup: string | null | undefined) =>
  markup?.replace(/^.+?(?:[.!?](?=\s+[^\s\d\p{Ll}])|(?=<br|$))/u, '<b>$&</b>');

const previewLength = 1000;

export const preview = (text: string): string =>
  text.length > previewLength ? `${text.slice(0, previewLength)}...` : text;

/**
 * The beginning of an e-mail as text. Styles, empty lines and the lines of an invoice are left out, because they would fill the
 * preview.
 */
export function mailPreview(html: string | null | undefined): string {
  const page = new DOMParser().parseFromString((html ?? '').slice(0, 100_000), 'text/html');
  for (const table of page.querySelectorAll('.invoice-lines')) table.remove();
  return preview(linesOf(page).filter(Boolean).join('\n'));
}

/** The types of file that have an icon in `public/assets/fileicons`. */
const drawnTypes = `BMP CSV DOC DOCX EML GIF HEIC HTM HTML ICS JPEG JPG M4A MOV MP3 MP4 MSG ODS ODT PDF
  PNG PPT PPTX RTF SVG TIF TIFF TXT VCF WAV WEBP XLS XLSX ZIP`.split(/\s+/);

/** The icon of a file. "UNK" is for all other types. */
export function fileIcon(fileName: string | null | undefined): string {
  const type = fileName?.split('.').at(-1)!.toUpperCase() ?? '';
  return `assets/fileicons/${drawnTypes.includes(type) ? type : 'UNK'}.png`;
}

/**
 * @public Returns the text that starts 21 characters after the start of the start marker. The end marker is only used if the
 * start marker is missing or among the first characters. The console doesn't call this function.
 */
export function extractRecipients(text: string, startMarker: string, endMarker: string): string {
  const start = text.indexOf(startMarker);
  const piece = text.slice(start + 21);
  const end = start < 4 ? piece.indexOf(endMarker) : -1;
  return end > 0 ? piece.slice(0, end) : piece;
}
