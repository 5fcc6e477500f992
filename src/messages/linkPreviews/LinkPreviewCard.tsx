/*
 * Draws a link's preview as one large link, with whichever of picture, site name, title and
 * description it has. The picture comes by one of two ways, chosen by its address, and both end in
 * usePicture. It is keyed by that address, so another picture starts with fresh state.
 */
import { useAnswer } from "../../app/client/answers.ts";
import { useTextLinkClick } from "../../app/links/useTextLinkClick.ts";
import { useAuthenticatedMedia } from "../../app/media/useAuthenticatedMedia.ts";
import { usePicture } from "../../app/media/usePicture.ts";
import { pagePictureOf } from "./fetchLinkPreview.ts";
import type { LinkPreview } from "./linkPreview.ts";

export function LinkPreviewCard({ preview }: { preview: LinkPreview }) {
  const { url, image, siteName, title, description } = preview;
  const routeLinkClick = useTextLinkClick();
  return (
    <a
      className="link-card"
      href={url}
      target="_blank"
      rel="noopener noreferrer"
      onClick={(event) => {
        // Keeps the click from the handlers of the elements around the card.
        event.stopPropagation();
        routeLinkClick(event);
      }}
      data-testid="link-preview"
    >
      {image && <CardPicture key={image} image={image} />}
      <span className="words">
        {siteName && <span className="site cut">{siteName}</span>}
        {title && <strong className="line-clamp-2">{title}</strong>}
        {description && <span className="about line-clamp-2">{description}</span>}
      </span>
    </a>
  );
}

/** Has its size before it has loaded; a picture that fails leaves the card to its words. */
function CardPicture({ image }: { image: string }) {
  // Hooks must run in the same order at each render, so both are called, and this flag decides
  // which one gets to load the picture.
  const onHomeserver = image.startsWith("mxc://");
  const { blobUrl, error } = useAuthenticatedMedia({ url: onHomeserver ? image : "", preview: true });
  const { data: fromPage } = useAnswer({ ...pagePictureOf(image), enabled: !onHomeserver });
  const { address, failed } = usePicture(blobUrl ?? fromPage);
  // Null means that the page gave no usable picture. While the answer is still undefined, the
  // empty box below holds the place.
  if (error || failed || fromPage === null) return null;
  if (!address) return <span className="picture" />;
  return <img className="picture" src={address} alt="" draggable={false} data-testid="link-preview-image" />;
}
