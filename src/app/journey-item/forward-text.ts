import type { JourneyEntry } from '../records/open-record.model';

/** The placeholders with which an order or a survey is forwarded; the server fills them. */
export function forwardText({ type, id, documentFile }: JourneyEntry): string {
  if (type === 'group') return `[surveygroup.${id}]`;
  const lines = [
    `[order.id.${id}]`,
    'Service Name: [order.servicename]',
    'Order Value:\u00a0[order.value]',
    'Special Instructions: [order.specialinstructions]',
    'Order ETA: [order.eta]',
    'Service Type: [order.servicetype]',
    'Service Category: [order.servicecategory]',
  ];
  const link = documentFile ? `File Link: [link."type":"Document Link"|${id}]` : '';
  return `${link}${lines.map((line) => `\n${'\t'.repeat(8)}${line}`).join('')}\n${'\t'.repeat(4)}`;
}
