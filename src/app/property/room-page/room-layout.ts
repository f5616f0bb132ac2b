/*
 * Describes the panels of the room page and how they are spread over a side column and a main
 * place. `readLayout` checks a stored value against `roomPanels`, and `swapPanels` derives the
 * next layout without changing the one it is given.
 */
import type { BlockMove } from '../../shared/blocks/block.component';

export const roomPanels = {
  history: { heading: 'History', icon: 'timeline' },
  tasks: { heading: 'Tasks', icon: 'task_alt' },
  payments: { heading: 'Payments', icon: 'payments' },
  expenses: { heading: 'Expenses', icon: 'receipt_long' },
  details: { heading: 'Details', icon: 'meeting_room' },
};

export interface RoomPanel {
  type: keyof typeof roomPanels;
  open: boolean;
}

export interface RoomPanelLayout {
  sidePanels: RoomPanel[];
  mainPanel: RoomPanel;
}

export const defaultLayout: RoomPanelLayout = {
  sidePanels: (['history', 'tasks', 'payments', 'expenses'] as const).map((type) => ({ type, open: true })),
  mainPanel: { type: 'details', open: false },
};

/** Reads the layout that is stored on this device. It is valid only if it contains each panel exactly once. */
export function readLayout(stored: unknown): RoomPanelLayout {
  // `Object(undefined)` and `Object(null)` give an empty object, so destructuring can't throw.
  const { sidePanels, mainPanel } = Object(stored) as Partial<RoomPanelLayout>;
  if (!Array.isArray(sidePanels) || !mainPanel) return defaultLayout;
  // A `null` panel gives an undefined type, which makes the comparison below fail.
  const types = [...sidePanels, mainPanel].map((panel: RoomPanel | null) => panel?.type);
  return types.sort().join() === Object.keys(roomPanels).sort().join() ? { sidePanels, mainPanel } : defaultLayout;
}

/**
 * `index` must be that of an existing side panel. With the default layout, index 1 and "up",
 * `other` is 0, so tasks and history change places.
 */
export function swapPanels(
  { sidePanels, mainPanel }: RoomPanelLayout,
  index: number,
  to: BlockMove | 'toggle',
): RoomPanelLayout {
  const panel = sidePanels[index]!;
  if (to === 'toggle') return { sidePanels: sidePanels.with(index, { ...panel, open: !panel.open }), mainPanel };
  if (to === 'primary') return { sidePanels: sidePanels.with(index, mainPanel), mainPanel: panel };
  const other = index + (to === 'up' ? -1 : 1);
  return { sidePanels: sidePanels.with(index, sidePanels[other]!).with(other, panel), mainPanel };
}
