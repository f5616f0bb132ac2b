/*
 * Turns a computed report into a Chart.js chart on a given canvas. The report's type selects a
 * basic chart from `kinds`, and the data is copied and given colours. The general look, the
 * options of the kind, those of the report and the click handlers are then merged in this order,
 * so later ones win.
 */
import { Chart, type ChartConfiguration, type ChartType } from 'chart.js/auto';
import { merge } from 'chart.js/helpers';

import type { ShownReport } from '../report-card.model';
import type { ChartPoint } from './drill-down';

/**
 * The colours of a chart. The first one is that of the console. Neighbours also differ in lightness, for colour-blind users.
 */
const colours = [
  '#0b7a7a',
  '#e0a030',
  '#6d5389',
  '#68b8b8',
  '#b5503c',
  '#8fa845',
  '#3b6ea5',
  '#bd9fdb',
  '#566060',
  '#d98ca0',
];
/**
 * Colours repeat after the tenth: place 10 gets the first one again.
 */
const colourAt = (place: number): string => colours[place % colours.length]!;

/**
 * Both spellings must share this object, because `drawChart` recognises horizontal bars by
 * comparing its `options` by identity.
 */
const lying = { type: 'bar', options: { indexAxis: 'y' } } as const;
/**
 * A positive `z` draws the scale's labels above the segments, which would otherwise cover them.
 */
const polar = { type: 'polarArea', options: { scales: { r: { ticks: { z: 1 } } } } } as const;

/** The chart for each type of report. Unknown types become bar charts. */
const kinds: Record<string, { type: ChartType; options?: object } | undefined> = {
  line: {
    type: 'line',
    options: { interaction: { mode: 'index', intersect: false }, scales: { y: { beginAtZero: true } } },
  },
  horizontalBar: lying,
  'horizontal bar': lying,
  stacked: { type: 'bar', options: { scales: { x: { stacked: true }, y: { stacked: true } } } },
  polarArea: polar,
  'polar area': polar,
  pie: { type: 'pie' },
  doughnut: { type: 'doughnut' },
  radar: { type: 'radar' },
  scatter: { type: 'scatter' },
};

/** Draws a chart. Without `clicked`, its points can't be clicked. */
export function drawChart(
  canvas: HTMLCanvasElement,
  report: ShownReport,
  clicked?: (points: ChartPoint[]) => void,
): Chart {
  const { type, options } = kinds[report.type ?? ''] ?? { type: 'bar' };
  const isRound = ['polarArea', 'pie', 'doughnut'].includes(type);
  // A copy, because the library changes the data that it gets.
  const { datasets, labels } = structuredClone(report.data);
  // Round charts need a colour for each point, other charts one for each series. The added hex
  // digits are the opacity: `cc` is 80%, `26` about 15%. The series itself is spread last, so its
  // own settings win. `datasets` must not be null here.
  const series = datasets!.map((set, place) => ({
    ...(isRound
      ? { backgroundColor: set.data.map((_point, at) => `${colourAt(at)}cc`) }
      : { borderColor: colourAt(place), backgroundColor: colourAt(place) + (type === 'bar' ? '' : '26') }),
    ...(type === 'bar' && { maxBarThickness: 64, borderRadius: 3 }),
    ...(type === 'line' && {
      fill: datasets!.length === 1,
      cubicInterpolationMode: 'monotone',
      pointRadius: 2,
      borderWidth: 2,
      clip: 6,
    }),
    ...set,
  }));

  const { fontFamily, color } = getComputedStyle(canvas);
  // These defaults are global to the library, so they also apply to charts drawn later.
  Object.assign(Chart.defaults, { color, borderColor: '#e6e9e8' });
  Chart.defaults.font.family = fontFamily;
  // Horizontal bars have their categories on the y axis. Only the category axis loses its grid
  // lines.
  const categories = options === lying.options ? 'y' : 'x';
  const look = {
    locale: 'en-US',
    animation: false,
    plugins: { legend: { display: isRound || series.length > 1, position: 'top', labels: { boxWidth: 12 } } },
    ...(['bar', 'line'].includes(type) && {
      scales: {
        [categories]: {
          grid: { display: false },
          ticks: { autoSkipPadding: 16, maxRotation: type === 'line' ? 0 : 50 },
        },
      },
    }),
  };
  // Stays undefined without a handler, so neither clicks nor the pointer cursor are set up.
  const clicks = clicked && {
    onClick: (_event: unknown, points: ChartPoint[]) => clicked(points),
    onHover: (_event: unknown, points: ChartPoint[]) => (canvas.style.cursor = points.length ? 'pointer' : ''),
  };
  return new Chart(canvas, {
    type,
    data: { labels: labels ?? undefined, datasets: series },
    options: merge({}, [look, options ?? {}, report.options, clicks ?? {}]),
  } as ChartConfiguration);
}
