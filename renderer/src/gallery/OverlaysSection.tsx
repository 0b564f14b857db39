/*
 * Opens dialogs, sheets, confirmations and toasts from plain buttons, with content that is short,
 * overlong or interactive. The same small form fills a dialog and both sheets, so pickers and a
 * popover can be tried inside another overlay. Confirmations are asked through a promise, and
 * their answers are listed beside the buttons. The heading of the dialog sample shows live whether
 * a modal is open. No button here saves or deletes data.
 */
import { type ReactNode, useState } from 'react';
import { Button } from '../components/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../components/Dialog.tsx';
import { Input } from '../components/Input.tsx';
import { Label } from '../components/Label.tsx';
import { useAnyModalOpen } from '../components/modalRegistry.ts';
import { MonthPicker } from '../components/MonthPicker.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '../components/Popover.tsx';
import { RowActionsMenu } from '../components/RowActionsMenu.tsx';
import { Select } from '../components/Select.tsx';
import {
  Sheet,
  SheetBody,
  SheetContent,
  SheetDescription,
  SheetFooter,
  SheetHeader,
  SheetTitle,
  SheetTrigger,
} from '../components/Sheet.tsx';
import { useConfirm } from '../components/useConfirm.tsx';
import { useToast } from '../components/useToast.tsx';
import { ENDLESS_WORD, LONG_NAME } from './sampleData.ts';
import { Specimen, Specimens } from './Specimen.tsx';

/**
 * The value doubles as the label, so the form's initial 'Service' has to be one of these strings.
 */
const groupings = ['Service', 'Region', 'Project'].map(value => ({ value, label: value }));

/**
 * Each place that renders this form gets its own state. Within one form, the select in the popover
 * and the one above share the same grouping, so a choice in either shows in both.
 */
function Form() {
  const [grouping, setGrouping] = useState('Service');
  // Year and two-digit month joined by a hyphen, the form in which MonthPicker takes its value
  // here.
  const [month, setMonth] = useState('2026-06');
  return (
    <div className="space-y-4">
      <div className="space-y-1.5">
        <Label htmlFor="budget-name">Name</Label>
        <Input id="budget-name" defaultValue="Shop EU, June" />
      </div>
      <div className="space-y-1.5">
        <Label>Group by</Label>
        <Select value={grouping} onChange={setGrouping} options={groupings} ariaLabel="Group by" />
      </div>
      <div className="space-y-1.5">
        <Label>Month</Label>
        <MonthPicker value={month} onChange={setMonth} ariaLabel="Month" />
      </div>
      <Popover>
        <PopoverTrigger asChild>
          <Button variant="outline">Popover with a list</Button>
        </PopoverTrigger>
        <PopoverContent className="w-64 p-3">
          <Select value={grouping} onChange={setGrouping} options={groupings} ariaLabel="Group by, in the popover" />
        </PopoverContent>
      </Popover>
    </div>
  );
}

/**
 * The open state is held here because the opening button stands outside Dialog and Create closes
 * the dialog from code. Dialog reports its own changes through setOpen, so both ways end in the
 * same state. Create merely closes; it does not read the fields in children.
 */
function FormDialog({ name, title, children }: { name: string; title: string; children: ReactNode }) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button variant="outline" onClick={() => setOpen(true)}>
        {name}
      </Button>
      <Dialog open={open} onOpenChange={setOpen}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>{title}</DialogTitle>
            <DialogDescription>You are told when the forecast passes the limit.</DialogDescription>
          </DialogHeader>
          <DialogBody>{children}</DialogBody>
          <DialogFooter>
            <DialogClose asChild>
              <Button variant="outline">Cancel</Button>
            </DialogClose>
            <Button onClick={() => setOpen(false)}>Create</Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </>
  );
}

/**
 * Collects the outcome of each question as text. The questions run independently of each other, so
 * answers are listed in the order in which they are given.
 */
function Confirmations() {
  const confirm = useConfirm();
  const [answers, setAnswers] = useState<string[]>([]);
  // Suspends until the question is answered, then records the title with the answer. Callers
  // discard the promise with void, since the result arrives through state.
  const ask = async (title: string, danger: boolean) => {
    // A harmless question passes undefined for the description and the confirm label, so it brings
    // no wording of its own beyond the title. A dangerous one names the consequence and the
    // action.
    const answer = await confirm({
      title,
      danger,
      description: danger ? 'Its bills stay in the database until they are purged.' : undefined,
      confirmLabel: danger ? 'Delete' : undefined,
    });
    // The updater form matters when two questions are pending from the same click. Both closures
    // hold the answers of the same render, so spreading that array directly would let the second
    // answer overwrite the first.
    setAnswers(given => [...given, `${title} ${answer}`]);
  };
  return (
    <>
      <Button variant="outline" onClick={() => void ask('Sign out?', false)}>
        Confirm
      </Button>
      <Button variant="outline" onClick={() => void ask('Delete "Shop EU"?', true)}>
        Dangerous
      </Button>
      <Button
        variant="outline"
        onClick={() => {
          // Neither call is awaited, so the second confirm is requested before the first is
          // answered. This exercises how useConfirm deals with overlapping requests.
          void ask('First?', false);
          void ask('Second?', false);
        }}
      >
        Two in a row
      </Button>
      <span className="text-muted-foreground">{answers.join(', ')}</span>
    </>
  );
}

export function OverlaysSection() {
  const toast = useToast();
  // Read here so that this component renders again when the registry's answer changes, which keeps
  // the specimen's heading current.
  const anyModal = useAnyModalOpen();
  return (
    <Specimens>
      <Specimen name={`Dialog (one is open: ${anyModal})`}>
        <FormDialog name="Dialog" title="New budget">
          <Form />
        </FormDialog>
        <FormDialog name="Dialog with too much in it" title={LONG_NAME}>
          {Array.from({ length: 60 }, (_, index) => (
            <p key={index}>{index % 9 ? `Line ${index + 1}` : ENDLESS_WORD}</p>
          ))}
        </FormDialog>
      </Specimen>
      <Specimen name="Sheet">
        {(['right', 'left'] as const).map(side => (
          <Sheet key={side}>
            <SheetTrigger asChild>
              <Button variant="outline">Sheet, {side}</Button>
            </SheetTrigger>
            <SheetContent side={side} showCloseButton={side === 'left'}>
              <SheetHeader>
                <div className="min-w-0">
                  <SheetTitle>Shop EU</SheetTitle>
                  <SheetDescription>5184 2093 7716</SheetDescription>
                </div>
                {side === 'right' && <RowActionsMenu actions={[{ label: 'Edit', onSelect: () => {} }]} />}
              </SheetHeader>
              <SheetBody>
                <Form />
              </SheetBody>
              <SheetFooter>
                <Button variant="outline">Reset</Button>
                <Button>Save</Button>
              </SheetFooter>
            </SheetContent>
          </Sheet>
        ))}
      </Specimen>
      <Specimen name="useConfirm">
        <Confirmations />
      </Specimen>
      <Specimen name="useToast">
        <Button variant="outline" onClick={() => toast.success('Budget saved')}>
          Success
        </Button>
        <Button variant="outline" onClick={() => toast.error('The engine did not answer within 30 seconds.')}>
          Error
        </Button>
        <Button variant="outline" onClick={() => toast.info(`Copied ${ENDLESS_WORD}`, 6000)}>
          Long
        </Button>
      </Specimen>
    </Specimens>
  );
}
