/*
 * Shows tabs, cards, a scrolling list, alerts and detail panels, along with the two hooks that
 * react to lack of room. The samples include awkward content on purpose: a long name, an endless
 * word, a very large negative amount and tabs in a narrow box. Widths is the part that uses hooks
 * directly; CardsSection places it last and otherwise only maps fixed lists to elements.
 */
import { Info, TriangleAlert } from 'lucide-react';
import { Alert, AlertDescription, AlertTitle, type AlertVariant } from '../components/Alert.tsx';
import { Button } from '../components/Button.tsx';
import {
  Card,
  CardAction,
  CardContent,
  CardDescription,
  CardFooter,
  CardHeader,
  CardTitle,
} from '../components/Card.tsx';
import { CardScrollList } from '../components/CardScrollList.tsx';
import { DetailPanelTabs } from '../components/DetailPanelTabs.tsx';
import { Input } from '../components/Input.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger, type TabsVariant } from '../components/Tabs.tsx';
import { useHorizontalOverflow } from '../components/useHorizontalOverflow.ts';
import { useOverflowMode } from '../components/useOverflowMode.ts';
import { ENDLESS_WORD, LONG_NAME } from './sampleData.ts';
import { Specimen, Specimens } from './Specimen.tsx';

const tabsVariants: TabsVariant[] = ['line', 'underline', 'segmented'];
/**
 * Used for the tabs and for the buttons in Widths. CardsSection refers to two entries by their
 * text: 'Payment' is the tab open at first and 'Cost flow' the disabled one, so renaming either
 * here needs the same change there.
 */
const views = ['Payment', 'Invoice', 'Daily trend', 'Cost flow'];
const alerts: AlertVariant[] = ['default', 'info', 'warning', 'destructive'];

/**
 * Makes both hooks visible: dragging the corner of the outer box changes its width, and the line
 * below the row reports what each hook says.
 */
function Widths() {
  // The two refs belong to different elements. This one measures the resizable box against 640;
  // the next watches whether the buttons fit in their row.
  const { ref, compact } = useOverflowMode(640);
  // On overflow the row is hidden by a class and not removed, so the ref keeps its element. The
  // four views are listed twice to fill the row, and the key adds the index because names repeat:
  // 'Payment0' and 'Payment4'.
  const { ref: row, overflowed } = useHorizontalOverflow();
  return (
    <div ref={ref} className="w-full resize-x overflow-hidden rounded-card border border-border p-3">
      <div ref={row} className={overflowed ? 'hidden' : 'flex gap-2 overflow-x-auto'}>
        {views.concat(views).map((view, index) => (
          <Button key={`${view}${index}`} variant="outline" size="sm">
            {view}
          </Button>
        ))}
      </div>
      <p className="mt-2 text-muted-foreground">
        {compact ? 'compact' : 'wide'}, {overflowed ? 'the row is hidden' : 'the row fits'}
      </p>
    </div>
  );
}

export function CardsSection() {
  // The list must be taller than its card to scroll: 30 rows of h-7 make 210 spacing units against
  // the card's 44. Alerts of the variants 'default' and 'info' get the info icon, the other two
  // the triangle, and 'destructive' also gets the endless word to test wrapping. In
  // DetailPanelTabs one string is both id and label, so the text of the actions names the tab in
  // words.
  return (
    <Specimens>
      {tabsVariants.map(variant => (
        <Specimen key={variant} name={`Tabs, ${variant}`}>
          <Tabs defaultValue="Payment" className="w-full min-w-0">
            <TabsList variant={variant}>
              {views.map(view => (
                <TabsTrigger key={view} value={view} disabled={view === 'Cost flow'}>
                  {view}
                </TabsTrigger>
              ))}
            </TabsList>
            {views.map(view => (
              <TabsContent key={view} value={view} className="pt-3 text-muted-foreground">
                {view}
              </TabsContent>
            ))}
          </Tabs>
        </Specimen>
      ))}
      <Specimen name="Tabs, segmented, in too little room">
        <div className="w-52">
          <Tabs defaultValue="Payment">
            <TabsList variant="segmented">
              {views.map(view => (
                <TabsTrigger key={view} value={view}>
                  {view}
                </TabsTrigger>
              ))}
            </TabsList>
          </Tabs>
        </div>
      </Specimen>
      <Specimen name="Card" className="grid grid-cols-2 items-stretch">
        <Card>
          <CardHeader>
            <CardDescription>Payment in June</CardDescription>
            <CardTitle>$493,710.25</CardTitle>
            <CardAction>
              <Button variant="ghost" size="sm">
                Details
              </Button>
            </CardAction>
          </CardHeader>
          <CardContent>On demand and subscriptions of all accounts.</CardContent>
          <CardFooter className="text-caption text-muted-foreground">As of 18 June</CardFooter>
        </Card>
        <Card>
          <CardHeader>
            <CardDescription>{LONG_NAME}</CardDescription>
            <CardTitle>−$493,710,256,118.03</CardTitle>
          </CardHeader>
        </Card>
      </Specimen>
      <Specimen name="CardScrollList">
        <Card className="h-44 w-full px-4 py-3">
          <CardScrollList>
            {Array.from({ length: 30 }, (_, index) => (
              <div key={index} className="flex h-7 items-center border-b border-rule">
                Account {index + 1}
              </div>
            ))}
          </CardScrollList>
        </Card>
      </Specimen>
      <Specimen name="Alert" className="grid">
        {alerts.map(variant => (
          <Alert key={variant} variant={variant}>
            {variant === 'default' || variant === 'info' ? <Info aria-hidden /> : <TriangleAlert aria-hidden />}
            <AlertTitle>The last synchronisation is three days old</AlertTitle>
            <AlertDescription>
              {variant === 'destructive' ? ENDLESS_WORD : 'Figures may still change.'}
            </AlertDescription>
          </Alert>
        ))}
      </Specimen>
      <Specimen name="DetailPanelTabs">
        <div className="w-full">
          <DetailPanelTabs
            actions={active => <span className="text-muted-foreground">Actions of {active}</span>}
            tabs={['Drill-down', 'Breakdown', 'Resource bills', 'Charge items & usage'].map(label => ({
              id: label,
              label,
              content: <Input aria-label={label} placeholder={label} />,
            }))}
          />
        </div>
      </Specimen>
      <Specimen name="useOverflowMode (640) and useHorizontalOverflow: drag the corner">
        <Widths />
      </Specimen>
    </Specimens>
  );
}
