/*
 * Draws a row of numbered places for pictures, each with a picker and, once filled, a button that
 * empties it. The parent owns the array: a Slot reports a file or null, and ImageSlots passes up a
 * copy with that one place replaced.
 */
import { Plus, X } from 'lucide-react';
import { ImagePicker } from '../images/ImagePicker';
import { useObjectUrl } from '../images/useObjectUrl';
import { texts } from '../texts';

const t = texts.feedbackDialog;

interface SlotProps {
  /** From 1. */
  place: number;
  file: File | null;
  onChange: (file: File | null) => void;
}

function Slot({ place, file, onChange }: SlotProps) {
  const image = useObjectUrl(file);
  return (
    <div>
      <ImagePicker image={image} alt={t.imageAlt(place)} name={t.image(place)} onPick={onChange}>
        <Plus />
        {t.image(place)}
      </ImagePicker>
      {file && (
        <button
          type="button"
          className="remove"
          aria-label={t.remove}
          onClick={() => onChange(null)}
        >
          <X />
        </button>
      )}
    </div>
  );
}

interface ImageSlotsProps {
  images: readonly (File | null)[];
  /**
   * Gets a new array of the same length: clearing the first of [a, null, b] gives [null, null, b],
   * so b stays third.
   */
  onChange: (images: readonly (File | null)[]) => void;
}

/** Each picture keeps its place. */
export const ImageSlots = ({ images, onChange }: ImageSlotsProps) => (
  <div className="image-slots">
    {images.map((file, at) => (
      <Slot
        key={at}
        place={at + 1}
        file={file}
        onChange={(next) => onChange(images.with(at, next))}
      />
    ))}
  </div>
);
