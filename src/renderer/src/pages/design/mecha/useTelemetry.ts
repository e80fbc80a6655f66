import { useEffect, useState } from 'react';

export interface Telemetry {
  /** Local time, HH:MM:SS. */
  clock: string;
  poll: number;
  lat: number;
  pwr: number;
}

const between = (least: number, value: number, most: number) => Math.min(Math.max(value, least), most);
const upTo = (reach: number) => (Math.random() * 2 - 1) * reach;

export const timeOf = (date: Date) =>
  [date.getHours(), date.getMinutes(), date.getSeconds()].map((part) => String(part).padStart(2, '0')).join(':');

export const start = (): Telemetry => ({ clock: timeOf(new Date()), poll: 8000, lat: 0.62, pwr: 74 });

export const drift = ({ poll, lat, pwr }: Telemetry): Telemetry => ({
  clock: timeOf(new Date()),
  poll: between(7960, Math.round(poll + upTo(15)), 8005),
  lat: between(0.42, Math.round((lat + upTo(0.03)) * 100) / 100, 0.92),
  pwr,
});

export const drawPower = (reading: Telemetry): Telemetry => ({
  ...reading,
  pwr: between(73, reading.pwr + (Math.random() < 0.5 ? 1 : -1), 76),
});

/** Made-up readings that keep moving while the page is shown. */
export function useTelemetry(): Telemetry {
  const [reading, setReading] = useState(start);
  useEffect(() => {
    const timers = [setInterval(() => setReading(drift), 800), setInterval(() => setReading(drawPower), 2400)];
    return () => timers.forEach(clearInterval);
  }, []);
  return reading;
}
