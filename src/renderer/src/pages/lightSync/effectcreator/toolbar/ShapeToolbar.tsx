/*
 * Offers the tools that add shapes to the canvas. A tool with several variants opens a popover to
 * choose from, one without adds its shape at once, and the image tool opens the file chooser
 * first. A chosen picture is read, made smaller if it has more pixels than the stage, and handed
 * on as a data URL within the properties of the new shape. When that fails, a dialog says so and
 * no shape is added.
 */
import { type ChangeEvent, useRef, useState } from 'react';
import { STAGE_SIZE } from '@/components/stage';
import { Button, Dialog, Popover } from '@/components/ui';
import type { ShapeProperties, ShapeType } from '@/data/materials';
import { newSurface } from '@/lib/surface';
import { ShapeTypes, shapeTools, shapeVariantsMap } from '../catalogue';
import { texts } from '../texts';
import './shapeToolbar.css';
import { VariantIcon } from './VariantIcon';

interface ShapeToolbarProps {
  onAddShape: (type: ShapeType, properties?: ShapeProperties) => unknown;
}

/**
 * Wraps the reader's events in a promise, so that a failed read reaches the caller's catch like
 * other errors.
 */
function readAsDataUrl(file: Blob): Promise<string> {
  const reader = new FileReader();
  return new Promise((resolve, reject) => {
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error ?? new Error('The file could not be read'));
    reader.readAsDataURL(file);
  });
}

/** A work holds its pictures whole: of a photograph as many pixels as the stage has. Fails for what is no picture. */
async function readPicture(file: File): Promise<string> {
  // Rejects when the file cannot be decoded, which ends in the dialog of addPicture.
  const picture = await createImageBitmap(file);
  // The root turns a ratio of areas into one of sides: a picture with four times the stage's
  // pixels gives 0.5, so half the width and half the height. Its proportions stay.
  const scale = Math.sqrt(STAGE_SIZE.width * STAGE_SIZE.height / (picture.width * picture.height));
  // A picture that is small enough keeps its own bytes and format.
  if (scale >= 1) return readAsDataUrl(file);
  const surface = newSurface(scale * picture.width, scale * picture.height);
  surface.imageSmoothingQuality = 'high';
  // Takes the size from the canvas itself, which holds whole pixels, while the scaled sides may be
  // fractions.
  surface.drawImage(picture, 0, 0, surface.canvas.width, surface.canvas.height);
  // Frees the decoded pixels. This has to follow the drawing, as a closed bitmap can no longer be
  // drawn.
  picture.close();
  return readAsDataUrl(await surface.canvas.convertToBlob({ type: 'image/webp', quality: 0.9 }));
}

export function ShapeToolbar({ onAddShape }: ShapeToolbarProps) {
  // The type whose variants are open. As there is one value for all tools, opening one popover
  // closes the other.
  const [picking, setPicking] = useState<ShapeType | null>(null);
  const [isPictureBroken, setIsPictureBroken] = useState(false);
  const chooser = useRef<HTMLInputElement>(null);
  const [before, after] = texts.toolbar.choose;

  const addPicture = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    // Taken before the value is cleared below, since clearing also empties the list of files.
    const file = target.files?.[0];
    if (!file) return;
    // The same file can be chosen once more.
    target.value = '';
    try {
      onAddShape('image', { url: await readPicture(file) });
    } catch (error) {
      console.error(texts.toolbar.pictureFailed, error);
      setIsPictureBroken(true);
    }
  };

  const toolOf = (type: ShapeType) => {
    const { name, icon: Icon } = ShapeTypes[type];
    const variants = shapeVariantsMap[type] ?? [];
    // For an image this only opens the chooser; addPicture adds the shape once a file has been
    // read.
    const add = () => (type === 'image' ? chooser.current!.click() : onAddShape(type));
    const button = (
      <button key={type} type="button" onClick={variants.length > 1 ? undefined : add}>
        <Icon />
        {name}
      </button>
    );
    // With more than one variant the button has no click handler of its own and serves as the
    // popover's trigger.
    if (variants.length <= 1) return button;
    const title = `${before}${name}${after}`;
    return (
      <Popover
        key={type}
        trigger={button}
        name={title}
        side="right"
        className="shape-variants"
        open={picking === type}
        // The last one may tell of its end when the next is open.
        onOpenChange={(isOpen) => setPicking((now) => (isOpen ? type : now === type ? null : now))}
      >
        <h3>{title}</h3>
        <div>
          {variants.map((variant) => (
            <button
              key={variant.id}
              type="button"
              onClick={() => {
                onAddShape(type, variant.properties);
                setPicking(null);
              }}
            >
              <VariantIcon {...variant.icon} />
              {variant.name}
            </button>
          ))}
        </div>
      </Popover>
    );
  };
  return (
    <section className="shape-toolbar">
      <h2>{texts.toolbar.title}</h2>
      <div>{shapeTools.map(({ type }) => toolOf(type))}</div>
      <input ref={chooser} type="file" hidden accept="image/png,image/jpeg,image/jpg" onChange={addPicture} />
      <Dialog
        alert
        open={isPictureBroken}
        onOpenChange={setIsPictureBroken}
        title={texts.toolbar.pictureFailed}
        actions={<Button look="primary" onClick={() => setIsPictureBroken(false)}>{texts.toolbar.confirm}</Button>}
      />
    </section>
  );
}
