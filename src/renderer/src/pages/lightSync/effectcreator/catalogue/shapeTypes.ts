/*
 * Joins an icon and a translated name to each shape type, once as a lookup by type and once as a
 * list for the toolbar.
 */
import { Circle, Heart, Image, type LucideIcon, Minus, Square, Star, Triangle } from 'lucide-react';
import type { ShapeType } from '@/data/materials';
import { shapeNames } from '../texts';

const icons: Record<ShapeType, LucideIcon> = {
  rect: Square,
  ellipse: Circle,
  polygon: Triangle,
  star: Star,
  line: Minus,
  path: Heart,
  image: Image,
};

/**
 * The key order of the icons is the order of the tools, so moving an entry there moves its button.
 */
const types = Object.keys(icons) as ShapeType[];

export const ShapeTypes = Object.fromEntries(
  types.map((type) => [type, { name: shapeNames[type], icon: icons[type] }]),
) as Readonly<Record<ShapeType, { name: string; icon: LucideIcon }>>;

/** In the order of the toolbar. */
export const shapeTools = types.map((type) => ({ type, icon: icons[type], label: shapeNames[type] }));
