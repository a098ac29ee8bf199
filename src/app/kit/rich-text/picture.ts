/** Dragging a picture sideways makes it wider or narrower; its height follows. */
export function resizePicture({ target: picture, pointerId, clientX }: PointerEvent): void {
  if (!(picture instanceof HTMLImageElement) || !picture.isContentEditable) return;
  const width = picture.clientWidth;
  const ended = new AbortController();
  const { signal } = ended;
  picture.setPointerCapture(pointerId);
  picture.addEventListener('dragstart', (event) => event.preventDefault(), { signal });
  picture.addEventListener('lostpointercapture', () => ended.abort(), { signal });
  picture.addEventListener(
    'pointermove',
    (event) => {
      picture.removeAttribute('height');
      picture.width = Math.max(16, Math.round(width + event.clientX - clientX));
    },
    { signal },
  );
}
