import {
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  type ChartConfiguration,
  Legend,
  LinearScale,
  PieController,
  Tooltip,
} from 'chart.js';
import type { Picture } from './picture.ts';
import { chartColors } from './colors.ts';

Chart.register(ArcElement, BarController, BarElement, CategoryScale, Legend, LinearScale, PieController, Tooltip);

/** Amounts as people say them: 12 L (lakhs), 3.5 Cr (crores). */
function shortAmount(value: number): string {
  const [unit, name] = Math.abs(value) >= 1e7 ? [1e7, ' Cr'] : Math.abs(value) >= 1e5 ? [1e5, ' L'] : [1, ''];
  return `${Math.round((value / unit) * 100) / 100}${name}`;
}

/** Reads the house's colours where the picture stands: a canvas knows no stylesheet. */
const colorsAt = (element: Element) => {
  const style = getComputedStyle(element);
  return (color: string) => {
    const [, name] = /^var\((.+)\)$/.exec(color) ?? [];
    return name ? style.getPropertyValue(name) : color;
  };
};

function configurationOf(canvas: HTMLCanvasElement, picture: Picture): ChartConfiguration {
  const { type, labels, series, color, axes, text } = picture;
  const read = colorsAt(canvas);
  const palette = chartColors.map(read);
  const ink = read('var(--ink-2)');
  const line = read('var(--line)');
  const still = matchMedia('(prefers-reduced-motion: reduce)').matches;
  const pie = type === 'pie';
  const title = (text?: string) => ({ display: !!text, text, color: ink });
  return {
    type,
    data: {
      // Beside a pie the legend tells every amount.
      labels: pie ? labels.map((label, at) => `${label}: ${text(series[0]?.values[at])}`) : [...labels],
      datasets: series.map(({ name, values }, index) => ({
        label: name,
        data: pie ? values.map(Math.abs) : [...values],
        backgroundColor: pie ? palette : (color ?? palette[index % palette.length]),
        borderWidth: 0,
        borderRadius: pie ? 0 : 3,
        maxBarThickness: 64,
      })),
    },
    options: {
      maintainAspectRatio: false,
      animation: { duration: still ? 0 : 200 },
      color: ink,
      interaction: { mode: pie ? 'nearest' : 'index', intersect: pie },
      scales: pie
        ? {}
        : {
            x: { grid: { display: false }, ticks: { color: ink }, title: title(axes?.[0]) },
            y: {
              grid: { color: line },
              border: { display: false },
              ticks: { color: ink, callback: (value) => shortAmount(Number(value)), maxTicksLimit: 6 },
              title: title(axes?.[1]),
            },
          },
      plugins: {
        legend: {
          display: pie || series.length > 1,
          position: canvas.clientWidth < 600 ? 'bottom' : 'right',
          labels: { boxWidth: 12, color: ink },
        },
        tooltip: {
          animation: false,
          callbacks: {
            label: ({ dataset, parsed, label }) =>
              pie ? label : `${dataset.label}: ${text((parsed as { y: number }).y)}`,
            title: (items) => (pie ? '' : items[0]?.label),
          },
        },
      },
    },
  };
}

/** Draws on a canvas until it ends. */
export function draw(canvas: HTMLCanvasElement) {
  Object.assign(Chart.defaults.font, { family: getComputedStyle(canvas).fontFamily, size: 13 });
  let chart: Chart | undefined;
  const show = (picture: Picture): void => {
    chart?.destroy();
    chart = new Chart(canvas, configurationOf(canvas, picture));
    shown = picture;
  };
  let shown: Picture | undefined;
  // Another theme has other colours.
  const themes = new MutationObserver(() => shown && show(shown));
  themes.observe(document.body, { attributeFilter: ['class'] });
  return {
    show,
    end(): void {
      themes.disconnect();
      chart?.destroy();
    },
  };
}
