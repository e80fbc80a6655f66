/*
 * Lists the ready-made forms offered for each shape type. Each row holds an id, a name and the
 * properties of the shape, and its icon is worked out from those same properties, so picture and
 * shape agree without being written twice. Small helpers fill in the properties that the rows of
 * one type share, and the map at the end finds a list by type.
 */
import type { ShapeProperties, ShapeType } from '@/data/materials';
import { type Outline, outlineOf } from './outline';

interface ShapeVariant {
  /** Unique in its list; stored nowhere. */
  id: string;
  name: string;
  icon: Outline;
  properties: ShapeProperties;
}

/**
 * The optional last entry replaces single parts of the computed icon, such as its box, and leaves
 * the properties alone.
 */
type Row = readonly [id: string, name: string, properties: ShapeProperties, icon?: Partial<Outline>];

const variants = (type: Exclude<ShapeType, 'image'>, rows: readonly Row[]): readonly ShapeVariant[] =>
  rows.map(([id, name, properties, icon]) => ({
    id,
    name,
    icon: { ...outlineOf[type](properties), ...icon },
    properties,
  }));

const rect = (width: number, height: number, cornerRadius: number | number[]) => ({ width, height, cornerRadius });

export const rectVariants = variants('rect', [
  ['rect-basic', '基础矩形', rect(120, 80, 0)],
  ['rect-small-radius', '小圆角', rect(120, 80, 10)],
  ['rect-large-radius', '大圆角', rect(120, 80, 20)],
  ['rect-pill', '胶囊形', rect(150, 60, 50)],
  ['rect-mixed-radius', '混合圆角', rect(120, 80, [0, 40, 20, 40])],
  ['rect-square', '正方形', rect(100, 100, 0)],
]);

/** A key is some 40 pixels wide: what is thinner than that flickers between the keys. */
const round = (size: number, startAngle = -180, endAngle = 180, innerRadius = 0) => ({
  width: size,
  height: size,
  startAngle,
  endAngle,
  innerRadius,
});

/**
 * Angles run clockwise from the right, so -180 to 0 is the upper half and -135 to -45 a quarter
 * that opens upwards. The plain ellipse names no angles and gets the full turn by default in its
 * icon.
 */
export const ellipseVariants = variants('ellipse', [
  ['ellipse-circle', '圆形', round(140)],
  ['ellipse-basic', '椭圆', { width: 180, height: 110 }],
  ['ellipse-ring', '光环', round(200, -180, 180, 0.6)],
  ['ellipse-half', '半圆', round(180, -180, 0)],
  ['ellipse-sector', '扇形', round(220, -135, -45)],
  ['ellipse-arc', '彩虹弧', round(240, -180, 0, 0.65)],
]);

const regular = (size: number, sides: number, cornerRadius = 0) => ({ width: size, height: size, sides, cornerRadius });

/**
 * The first corner points straight up, which is why four sides give a diamond and not a square.
 */
export const polygonVariants = variants('polygon', [
  ['polygon-triangle', '三角形', regular(140, 3)],
  ['polygon-diamond', '菱形', regular(140, 4)],
  ['polygon-pentagon', '五边形', regular(140, 5)],
  ['polygon-hexagon', '六边形', regular(140, 6)],
  ['polygon-octagon', '八边形', regular(140, 8)],
  ['polygon-soft', '圆角三角', regular(150, 3, 24)],
]);

/**
 * The inner radius is a share of the outer one: size 150 with 0.4 puts the tips 75 from the middle
 * and the notches 30.
 */
const star = (size: number, corners: number, innerRadius: number, cornerRadius = 0) => ({
  width: size,
  height: size,
  corners,
  innerRadius,
  cornerRadius,
});

export const starVariants = variants('star', [
  ['star-basic', '五角星', star(150, 5, 0.4)],
  ['star-sparkle', '闪光', star(170, 4, 0.3)],
  ['star-six', '六角星', star(150, 6, 0.58)],
  ['star-soft', '圆角星', star(160, 5, 0.5, 14)],
  ['star-sun', '太阳', star(180, 12, 0.7)],
  ['star-flower', '花朵', star(170, 8, 0.6, 22)],
]);

/**
 * What a row adds comes last and wins, as with the beam's width of 20 and its own cap.
 */
const line = (points: number[], more: ShapeProperties = {}) => ({
  points,
  strokeWidth: 16,
  strokeCap: 'round',
  ...more,
});

/**
 * Points are flat x, y pairs. The dashed line is 260 long with 36 on and 36 off, so it shows four
 * dashes and the last ends at 252.
 */
export const lineVariants = variants('line', [
  ['line-straight', '直线', line([0, 0, 200, 0])],
  ['line-beam', '光束', line([0, 0, 0, 200], { strokeWidth: 20, strokeCap: 'none' })],
  ['line-dashed', '虚线', line([0, 0, 260, 0], { dashPattern: [36, 36] })],
  ['line-arrow', '箭头', line([0, 0, 70, 60, 0, 120], { cornerRadius: 6 })],
  ['line-zigzag', '折线', line([0, 80, 60, 0, 120, 80, 180, 0, 240, 80], { cornerRadius: 4 })],
  ['line-wave', '波浪', line([0, 40, 60, 0, 120, 40, 180, 80, 240, 40], { curve: 0.5 })],
]);

/**
 * Its control points go up to -45, but the curve itself only to about -40.6, so the icon's box can
 * start at -42; it ends at the tip, y 20.
 */
const heart = 'M 0,-30 C -15,-45 -40,-45 -40,-25 C -40,-10 -30,0 0,20 C 30,0 40,-10 40,-25 C 40,-45 15,-45 0,-30 Z';
/**
 * Two closed parts, both drawn around 0,0 and within 50 of it, so the default box fits.
 */
const sword = 'M 0,-50 L 5,-45 L 5,-10 L 10,-10 L 10,-8 L -10,-8 L -10,-10 L -5,-10 L -5,-45 Z '
  + 'M -15,-8 L -8,-8 L -8,-5 L 8,-5 L 8,-8 L 15,-8 L 15,-3 L 8,-3 L 8,3 L 5,8 L 5,15 L 2,18 L -2,18 L -5,15 L -5,8 L -8,3 L -8,-3 L -15,-3 Z';
/**
 * Nearly all steps are relative to the one before: changing one number moves everything after it.
 */
const mapleLeaf =
  'M -5,-40 c 2,-3 5,-8 5,-8 s 4,7 7,13 a 2,2 0 0 0 3,1 l 4,-4 l -3.5,21 a 1.5,1.5 0 0 0 2.5,1 l 8,-12 l 2.5,5.5 '
  + 'a 2,2 0 0 0 2,1 l 10.5,-3.5 l -3.5,12 c 0,1.5 1,2.5 2.5,3 l 9,3 l -20,17 c -1,1 -1,2 -0.5,3 l 2.5,6 l -22,-3 c -1.5,0 -2,1 -2,2 '
  + 'l 1,32 l -6,0 l 1,-32 c 0,-1 -0.5,-2 -2,-2 l -22,3 l 2.5,-6 c 0.5,-1 0.5,-2 -0.5,-3 l -20,-17 l 9,-3 c 1.5,-0.5 2.5,-1.5 2.5,-3 '
  + 'l -3.5,-12 l 10.5,3.5 a 2,2 0 0 0 2,-1 l 2.5,-5.5 l 8,12 a 1.5,1.5 0 0 0 2.5,-1 l -3.5,-21 l 4,4 a 2,2 0 0 0 3,-1 Z';
/**
 * Drawn from 0,0 to the right and down, not around the middle, so its row needs a box of its own;
 * the line width there makes the icon a line instead of a filled form.
 */
const cloud = 'M 20,40 Q 0,40 0,25 Q 0,10 15,5 Q 20,0 30,0 Q 45,0 50,10 Q 60,0 70,5 Q 85,10 85,25 Q 85,40 65,40 Z';

/** Two ids tell of older drawings. */
export const pathVariants = variants('path', [
  ['heart-basic', '爱心', { path: heart }, { box: [-40, -42, 80, 62] }],
  ['path-arrow', '宝剑', { path: sword }],
  ['path-lightning', '枫叶', { path: mapleLeaf }],
  ['path-cloud', '云朵', { path: cloud }, { box: [0, 0, 85, 40], lineWidth: 6 }],
]);

/**
 * Partial because images have no variants: a lookup by type can give undefined.
 */
export const shapeVariantsMap: Readonly<Partial<Record<ShapeType, readonly ShapeVariant[]>>> = {
  rect: rectVariants,
  ellipse: ellipseVariants,
  line: lineVariants,
  polygon: polygonVariants,
  star: starVariants,
  path: pathVariants,
};
