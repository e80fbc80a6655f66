/*
 * Paints the camera's newest frame as a grid of flat rectangles. Setup builds the grid and starts
 * the camera without waiting for it; each render then reads the parameters again, refills the grid
 * if its size changed, and colours the cells. Until a frame arrives they keep the fill they have.
 * The grid belongs to one setup, while the camera and the analyzer are shared by the whole module.
 */
import { cameraCapturerService, screenRegionAnalyzer } from '@/apis/capture';
import { Group, Rect, type Stage, STAGE_SIZE } from '@/components/stage';
import type { PresetParams } from '@/data/presets';
import { edgesOf } from '@/lib/edgesOf';
import { blurred, type RegionColor, ScreenRegionAnalyzer } from '@/lib/screenRegions';
import { appToast } from '@/locales/appToast';
import { cameraAmbienceParams } from '../../data/imperativePresets/cameraAmbience';

interface Grid {
  group: Group;
  cells: Rect[];
  rows: number;
  cols: number;
}

function fillGrid(grid: Grid, rows: number, cols: number): void {
  grid.cells.forEach((cell) => cell.remove());
  grid.cells = Array.from({ length: rows * cols }, (_, at) => {
    // Cells run row by row: with 4 columns, index 6 is column 2 of row 1. Width and height are
    // differences between two edges.
    const [x, right] = edgesOf(at % cols, STAGE_SIZE.width / cols);
    const [y, bottom] = edgesOf(Math.floor(at / cols), STAGE_SIZE.height / rows);
    return new Rect({ x, y, width: right - x, height: bottom - y, fill: '#000000' });
  });
  grid.cells.forEach((cell) => grid.group.add(cell));
  // Render compares against these, and would rebuild every cell on each frame if they stayed old.
  Object.assign(grid, { rows, cols });
}

/** Each colour becomes the mean of itself and its neighbours. */
function applyBlurEffect(cells: readonly Rect[], cols: number, rows: number, regions: readonly RegionColor[]): void {
  const colours = Float64Array.from(regions.flatMap(({ hue, saturation, lightness }) => [hue, saturation, lightness]));
  const means = blurred(colours, rows, cols);
  cells.forEach((cell, at) => {
    // Three numbers belong to each cell, so cell 2 reads indices 6 to 8.
    const [h, s, l] = means.subarray(3 * at, 3 * at + 3).map(Math.round);
    cell.fill = ScreenRegionAnalyzer.hslToString(h, s, l);
  });
}

async function startCamera(): Promise<void> {
  try {
    // Callers drop the promise, so a failure has to be caught and told here.
    await cameraCapturerService.start();
  } catch (error) {
    console.error('[CameraAmbience] 启动摄像头捕获失败:', error);
    appToast.raw('error', error instanceof Error ? error.message : '摄像头启动失败');
  }
}

const stopCamera = () =>
  void cameraCapturerService.stop().catch((error) => console.error('[CameraAmbience] 停止摄像头捕获失败:', error));

/** The camera's picture in flat cells on the stage. */
export const cameraAmbience = {
  setup({ app }: Stage, params: PresetParams): Grid {
    const { rows, cols } = cameraAmbienceParams.readFilled(params);
    const grid: Grid = { group: new Group(), cells: [], rows, cols };
    fillGrid(grid, rows, cols);
    app.tree.add(grid.group);
    // Only an explicit false turns mirroring off; a missing value leaves it on.
    cameraCapturerService.setMirror(params.mirror !== false);
    if (!cameraCapturerService.isRunning()) void startCamera();
    return grid;
  },

  render(grid: Grid, params: PresetParams): void {
    const settings = cameraAmbienceParams.readFilled(params);
    const { rows, cols } = settings;
    cameraCapturerService.setMirror(params.mirror !== false);
    // This comes before the colouring, which finds cells by region index: a region without a cell
    // would throw.
    if (rows !== grid.rows || cols !== grid.cols) fillGrid(grid, rows, cols);
    const frame = cameraCapturerService.getLatestFrame();
    if (!frame) return;
    const { regions } = screenRegionAnalyzer.analyze(frame, settings);
    if (settings.blur) return applyBlurEffect(grid.cells, cols, rows, regions);
    regions.forEach(({ hue, saturation, lightness }, at) => {
      grid.cells[at].fill = ScreenRegionAnalyzer.hslToString(hue, saturation, lightness);
    });
  },

  /** The camera is off while nobody sees its picture. */
  setResting: (isResting: boolean) => void (isResting ? stopCamera() : startCamera()),

  /** Also ends a camera that is still being opened. */
  cleanup({ group }: Grid): void {
    stopCamera();
    screenRegionAnalyzer.resetDominantHue();
    group.remove();
  },
};
