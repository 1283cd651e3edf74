#pragma once

#include "host/dialog/DialogWindow.h"

#include <QLabel>
#include <QValidator>

#include <cstddef>
#include <memory>

// What Qt lacks of the controls that dialogs are made of. For this folder only.
namespace host
{

// A new control of a kind that is no arrangement, with its text.
std::unique_ptr<QWidget> MakeControl(const DialogItem& item);

// Of a text with markup only the links count.
class LinkLabel : public QLabel
{
public:
    LinkLabel();

    void SetSource(const QString& source);
    const QString& GetSource() const { return m_source; }
    const QString& GetAddress() const { return m_address; }

private:
    QString m_source;
    QString m_address; // of the link that was clicked last
};

// Lets the player type only what the game can keep: characters of CP932, and no more bytes than there is room for.
class FittingText : public QValidator
{
public:
    explicit FittingText(QObject* parent, std::size_t maxBytes = 255) : QValidator(parent), m_maxBytes(maxBytes) {}

    State validate(QString& text, int& caret) const override;

private:
    std::size_t m_maxBytes;
};

} // namespace host
