import { type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { Group, Panel, Separator, usePanelRef } from "react-resizable-panels";
import { useEdgeSwipeBack } from "../../app/native/useEdgeSwipeBack.ts";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { translate } from "../../text/translate.ts";
import { saveSplit, SIDE_PANEL_ID, sideShare, SPLIT_ID } from "./savedSplit.ts";
import { useSidePaneStore } from "./sidePaneStore.ts";

interface ChatSplitProps {
  chat: ReactNode;
  /** Nothing while the pane is closed. */
  renderSide?: (beside: boolean) => ReactNode;
  /** The pane takes all it may for a while. That is never saved. */
  wide: boolean;
}

const NARROWEST_SPLIT_PX = 640;
const WIDEST = "60%";
const ASSUMED_WIDTH_PX = 700;

/**
 * A chat with its side pane: beside it where there is room, else in its place. Both stay mounted either way, and with
 * them whatever is being written there.
 */
export function ChatSplit({ chat, renderSide, wide }: ChatSplitProps) {
  const phone = useIsMobileLayout();
  const [page, setPage] = useState<HTMLElement | null>(null);
  const [narrow, setNarrow] = useState(false);
  const swipeBack = useEdgeSwipeBack({ backRoute: "/chats", enabled: phone });

  useLayoutEffect(() => {
    if (!page) return undefined;
    const watch = new ResizeObserver(() => setNarrow(page.clientWidth < NARROWEST_SPLIT_PX));
    watch.observe(page);
    return () => watch.disconnect();
  }, [page]);

  const covers = Boolean(renderSide) && (phone || narrow);
  useLayoutEffect(() => useSidePaneStore.setState({ covers }), [covers]);
  return (
    <main ref={setPage} className="chats-page">
      <Group
        id={SPLIT_ID}
        onLayoutChanged={(layout, { isUserInteraction }) => isUserInteraction && !wide && saveSplit(layout)}
      >
        <Panel id="chat" minSize="40%">
          <div className="h-full" hidden={covers}>
            {chat}
          </div>
        </Panel>
        {renderSide && (
          <SidePanel pageWidth={page?.clientWidth || ASSUMED_WIDTH_PX} wide={wide} covers={covers}>
            <div
              ref={swipeBack}
              className={covers ? "absolute inset-0" : "h-full"}
              data-testid={covers ? "side-panel-cover" : undefined}
            >
              {renderSide(!covers)}
            </div>
          </SidePanel>
        )}
      </Group>
    </main>
  );
}

interface SidePanelProps {
  pageWidth: number;
  wide: boolean;
  /** Its content takes the whole page, and the split nothing from the pointer. */
  covers: boolean;
  children: ReactNode;
}

function SidePanel({ pageWidth, wide, covers, children }: SidePanelProps) {
  const [share] = useState(() => sideShare(pageWidth));
  const panelRef = usePanelRef();
  const covered = useRef(covers);
  useLayoutEffect(() => {
    // The share that it opened with was one of a narrower page.
    if (covered.current && !covers && !wide) panelRef.current?.resize(`${sideShare(pageWidth)}%`);
    covered.current = covers;
  }, [covers, wide, pageWidth, panelRef]);
  // Also when the pane goes: the split remembers its last size for the next one.
  useLayoutEffect(() => {
    const panel = panelRef.current;
    if (!wide || !panel) return undefined;
    const before = panel.getSize().asPercentage;
    panel.resize(WIDEST);
    return () => {
      try {
        panel.resize(`${before}%`);
      } catch {
        // The whole split went, and the panel's size with it.
      }
    };
  }, [wide, panelRef]);
  return (
    <>
      {/* The split gives its parts their IDs as test IDs too. */}
      <Separator
        id="thread-panel-resize-handle"
        className="shell-divider"
        hidden={covers}
        aria-label={translate("chats.resizeThreads")}
      />
      <Panel
        id={SIDE_PANEL_ID}
        defaultSize={`${share}%`}
        minSize="20%"
        maxSize={WIDEST}
        disabled={covers}
        panelRef={panelRef}
      >
        {children}
      </Panel>
    </>
  );
}
