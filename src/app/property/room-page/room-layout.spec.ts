/*
 * Checks that a layout changed by `swapPanels` can be read back, and that spoilt values give the
 * default object itself.
 */
import { defaultLayout, readLayout, swapPanels } from './room-layout';

it('uses a stored layout only if it contains each panel exactly once', () => {
  const moved = swapPanels(defaultLayout, 1, 'primary');
  expect(moved.sidePanels[1]).toEqual({ type: 'details', open: false });
  expect(readLayout(moved)).toEqual(moved);
  // The last value has `details` twice and lacks `tasks`.
  const spoilt = [
    undefined,
    5,
    { sidePanels: [null], mainPanel: {} },
    { ...moved, mainPanel: defaultLayout.mainPanel },
  ];
  for (const stored of spoilt) expect(readLayout(stored)).toBe(defaultLayout);
});
